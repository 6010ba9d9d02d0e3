/*
 * Makes the kernel's module anew and compares it with the file in the app, so a forgotten rebuild
 * shows up with its command.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { kernelModule } from './kernelText';

test('the background runtime gets the geometry as it stands', () => {
  const file = path.join(__dirname, '../../lib/exploration/compute/kernelCode.ts');
  const isCurrent = readFileSync(file, 'utf8') === kernelModule();
  // The texts themselves would fill the screen.
  expect(isCurrent ? 'current' : 'run: npx tsx scripts/buildExplorationKernel').toBe('current');
});
