// Whether a list looks like those that the buttons for bullets and numbers make.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { valOf } from '#docx/read/markup.ts';
import { ListDefinitions } from '#docx/read/numbering/lists/levels.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import { listLooks } from './list-looks.ts';
import type { ListKind } from './new-list.ts';

/**
 * Reads level 0 of the list and compares its number format and text with the first level of the
 * look whose id is `kind`. Without a numbering part the answer is false.
 */
export function listIsButtonDefault({ model }: WordEditingDocument, numId: string, kind: ListKind): boolean {
  const numbering = relatedRoot(model.package, model.part, 'numbering');
  if (!numbering) return false;
  const styles = relatedRoot(model.package, model.part, 'styles');
  const { definition } = new ListDefinitions(numbering, styles).readLevel(numId, 0);
  const usual = listLooks.find(({ id }) => id === kind)?.levels[0];
  // Deeper levels, indents and fonts play no part, so lists differing only there still match.
  return valOf(definition, 'numFmt') === usual?.format && valOf(definition, 'lvlText') === usual?.text;
}
