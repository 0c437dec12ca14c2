// The thread on which two documents are compared: long ones take seconds, and a hundred megabytes.
import { parentPort } from 'node:worker_threads';
import { combineDocuments, compareDocuments } from '#docx/compare/compare-documents.ts';
import { UserFacingError } from '#types/errors.ts';
import type { ComparisonReply, ComparisonRequest } from './compare-on-thread.ts';

const reply = (message: ComparisonReply) => parentPort?.postMessage(message);

parentPort?.once('message', ({ original, revised, track, options, combines }: ComparisonRequest) => {
  try {
    const join = combines ? combineDocuments : compareDocuments;
    const bytes = join(original, revised, track, options, share => reply({ share }));
    reply({ result: bytes ?? null });
  } catch (error) {
    if (!(error instanceof UserFacingError)) throw error;
    reply({ refused: error.message });
  }
});
