/*
 * Runs the finish and recording measurements one after another at several sizes and prints each
 * result as a line of JSON.
 */
import { measureRecording, measureFinish } from './recording';
it('measures', async () => {
  for (const m of [() => measureFinish(36000), () => measureFinish(36000), () => measureFinish(100000), () => measureFinish(300000), () => measureRecording(5000), () => measureRecording()])
  process.stdout.write(JSON.stringify(await m()) + '\n');
}, 600000);
