// Numbers that text has by its styles alone: where it is pasted, the style of that name may have others, or none.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { OwnStyles } from '#docx/edit/clipboard/carried/carried-styles.ts';
import { namesStyle, styleLook } from '#docx/edit/format/inherited-look.ts';
import { styledList } from '#docx/edit/lists/paragraph-list.ts';
import { nameStyledList, type StyledNumber, styledNumber } from '#docx/edit/lists/styled-number.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { mainDocumentPart } from '#docx/read/parts/main-part.ts';
import { documentScope } from '#docx/read/scope.ts';
import { paragraphsIn } from './source-looks.ts';

/** Has copies of paragraphs name the lists of their styles. They still have the styles and ids of `source`. */
export function nameStyledLists(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  source: OfficePackage,
): void {
  const prefix = prefixOfRoot(first(storedTree(source, mainDocumentPart(source)))!);
  const numberOf = numbersToKeep(edit, source);
  const known = new Map<string | undefined, StyledNumber | undefined>();
  for (const paragraph of paragraphsIn(blocks)) {
    const own = first(paragraph, 'pPr');
    if (first(first(own, 'numPr'), 'numId')) continue;
    const style = attribute(first(own, 'pStyle'), 'val');
    if (!known.has(style)) known.set(style, numberOf(style));
    const number = known.get(style);
    if (number) nameStyledList(prefix, paragraph, number);
  }
}

/** By the styles of `source`; the list `0` is none. Nothing for a style that brings its list along, or has none here either. */
function numbersToKeep(edit: WordEdit, source: OfficePackage) {
  const main = mainDocumentPart(source);
  const scope = documentScope(source, main, font => font);
  const part = source.related(main, 'styles');
  const stored = part !== undefined && source.has(part) ? first(storedTree(source, part)) : undefined;
  const byId = new Map(
    (stored ? elements(stored, 'style') : []).map(style => [attribute(style, 'styleId'), style]),
  );
  const here = new OwnStyles(mainPartRoot(edit, 'styles'));
  const idHere = (id: string) => here.idOf(byId.get(id)!);
  const { styles } = scope;
  return (id: string | undefined): StyledNumber | undefined => {
    const chain = styles.chain(styles.paragraphStyleId(namesStyle(id)), 'paragraph');
    // Those above it come along with the text.
    const known = chain.findLastIndex(each => idHere(each.id) !== undefined);
    if (known < 0) return undefined;
    const number = styledNumber(scope, id);
    if (number)
      return chain.findIndex(each => each.id === number.numberingStyleId) > known ? undefined : number;
    const { numId = '0' } = styledList(edit.document.model, idHere(chain[known]!.id));
    return numId === '0' ? undefined : { numId: '0', level: 0, look: styleLook(styles, id).style };
  };
}
