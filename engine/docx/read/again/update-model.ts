// The model of a document after an edit, from the model before it.
import type { OfficePackage } from '#core/package/office-package.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { reuseOf } from './last-reading.ts';

/**
 * Reads what an edit changed. The result equals a full read of the new package, and every block, row, header and
 * note that the edit left alone is the very record that `model` has.
 */
export function updateDocxText(
  model: WordDocumentModel,
  written: OfficePackage,
  { labelsLater = false } = {},
): WordDocumentModel {
  const withFontFallbacks = reuseOf(model)?.context.withFontFallbacks;
  return parseDocx(written, {
    reuse: model,
    labelsLater,
    ...(withFontFallbacks && { withFontFallbacks }),
  });
}

/** Whether list items far behind an edit still show the numbers that they had: `labelsLater` was set. */
export const hasOldLabels = (model: WordDocumentModel): boolean =>
  reuseOf(model)?.numbering.behind !== undefined;

/** The same document with all numbers as they are now. */
export const withNewLabels = (model: WordDocumentModel): WordDocumentModel =>
  hasOldLabels(model) ? updateDocxText(model, model.package) : model;
