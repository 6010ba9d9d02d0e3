import { writeFileSync } from 'node:fs';
import path from 'node:path';

import { kernelModule } from './kernelText';

/*
 * Run it after every change of the geometry; a test says when it is due:
 *
 *     npx tsx scripts/buildExplorationKernel
 */
writeFileSync(path.join(__dirname, '../../lib/exploration/compute/kernelCode.ts'), kernelModule());
