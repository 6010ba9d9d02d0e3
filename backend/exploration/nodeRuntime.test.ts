import { nodeRuntime } from './nodeRuntime';

test.each([
  ['takes all memory', 'const all = []; for (;;) all.push(Array(1e5).fill({}).map(() => [1.5]))'],
  ['never ends', 'for (;;);'],
])('a thread whose work %s makes way for the next one', async (_what, work) => {
  const start = nodeRuntime(50, 500);
  await new Promise<void>((resolve) => {
    const code = `globalThis.receiveMessage = () => { ${work} };`;
    start({ name: 'test', code, onMessage: () => {}, onFailure: resolve }).send({});
  });
});
