// Old presentations (.ppt) as new ones.
import type { Converter } from '#legacy/shared/old-file.ts';
import { protectedOldFile } from '#legacy/shared/refusals.ts';
import { readPptPresentation } from './read/deck.ts';
import { PptReadError } from './read/edits.ts';
import { pptxFromPpt } from './write/pptx-from-ppt.ts';

export const convertPresentation: Converter = (streams, { blank, name, converted }, leftOut) => {
  try {
    return pptxFromPpt(readPptPresentation(streams), streams, blank('pptx'), leftOut, converted);
  } catch (error) {
    // Only the password case becomes a refusal that names the file. A `PptReadError` for damage,
    // like an error from writing, goes on unchanged, so the caller still sees its reason and
    // message.
    throw error instanceof PptReadError && error.reason === 'encrypted'
      ? protectedOldFile(name, 'pptx')
      : error;
  }
};
