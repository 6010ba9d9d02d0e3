/*
 * Runs the shared interrupted-upload tests with `frozen` set to false.
 */
import { testInterruptedUploads } from '@/test/interruptedUploads';

testInterruptedUploads({ frozen: false });
