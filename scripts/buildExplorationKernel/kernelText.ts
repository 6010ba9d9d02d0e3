import path from 'node:path';

import { transformSync } from '@babel/core';
import { buildSync } from 'esbuild';

const ROOT = path.join(__dirname, '../..');

/** Nobody tells whether the engine's own promises ever go on in a phone's second runtime. */
const PROMISES = `
import Promise from 'promise-polyfill';
Promise._immediateFn = (job) => queueMicrotask(job);
`;

/**
 * The code of the background runtime as one text. Phones evaluate it as it stands, past the compiler
 * that treats the rest of the app, so it makes do with an older language: no classes, no `async`, and
 * variables that don't belong to a block.
 */
export function kernelText(): string {
  const bundle = buildSync({
    entryPoints: [path.join(ROOT, 'lib/exploration/compute/worker.ts')],
    absWorkingDir: ROOT,
    bundle: true,
    write: false,
    format: 'iife',
    target: 'es2016',
    charset: 'utf8',
    legalComments: 'none',
  }).outputFiles[0]!.text;
  const older = transformSync(bundle, {
    babelrc: false,
    configFile: false,
    compact: false,
    plugins: ['@babel/plugin-transform-classes', '@babel/plugin-transform-block-scoping'],
  })!.code!;
  return buildSync({
    stdin: { contents: PROMISES + older, resolveDir: ROOT },
    bundle: true,
    write: false,
    format: 'iife',
    minify: true,
    target: 'es2016',
    charset: 'utf8',
  }).outputFiles[0]!.text;
}

export const kernelModule = () =>
  `/* Made by scripts/buildExplorationKernel from worker.ts and what it imports. */
// prettier-ignore
export const KERNEL_CODE = ${JSON.stringify(kernelText())};
`;
