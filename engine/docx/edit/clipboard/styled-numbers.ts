// Numbers that text has by its styles alone: where it is pasted, the style of that name may have others, or none.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { namesStyle } from '#docx/edit/format/inherited-look.ts';
import { indents } from '#docx/edit/format/paragraph-changes.ts';
import { nameList } from '#docx/edit/lists/list-levels.ts';
import { styledList } from '#docx/edit/lists/paragraph-list.ts';
import { mainPartRoot } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import { resolveNumPr } from '#docx/read/numbering/paragraph-list.ts';
import { mainDocumentPart } from '#docx/read/parts/main-part.ts';
import { documentScope } from '#docx/read/scope.ts';
import { OwnStyles } from './carried/carried-styles.ts';
import { paragraphsIn } from './source-looks.ts';

/** What a paragraph has to say itself to be numbered as its style had it; the list `0` is none. */
interface StyledNumber {
  readonly numId: string;
  readonly level: number;
  readonly look: ParagraphStyle;
}

/** Has copies of paragraphs name the lists of their styles. They still have the styles and ids of `source`. */
export function nameStyledLists(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  source: OfficePackage,
): void {
  const prefix = prefixOfRoot(first(storedTree(source, mainDocumentPart(source)))!);
  const numberOf = styledNumbers(edit, source);
  const known = new Map<string | undefined, StyledNumber | undefined>();
  for (const paragraph of paragraphsIn(blocks)) {
    const own = first(paragraph, 'pPr');
    if (first(first(own, 'numPr'), 'numId')) continue;
    const style = attribute(first(own, 'pStyle'), 'val');
    if (!known.has(style)) known.set(style, numberOf(style));
    const number = known.get(style);
    if (!number) continue;
    const { left, right, firstLine } = number.look;
    const level = attribute(first(first(own, 'numPr'), 'ilvl'), 'val');
    const hasIndents = first(own, 'ind') !== undefined;
    const properties = opened(ensure(paragraph, `${prefix}:pPr`));
    nameList(prefix, properties, number.numId, Number(level ?? number.level));
    if (!hasIndents) indents({ left, right, firstLine })(properties, prefix);
  }
}

/** Answers for the styles of `source`; nothing for one that is numbered alike here, or brings its list along. */
function styledNumbers(edit: WordEdit, source: OfficePackage) {
  const main = mainDocumentPart(source);
  const { styles, numbering } = documentScope(source, main, font => font);
  const part = source.related(main, 'styles');
  const stored = part !== undefined && source.has(part) ? first(storedTree(source, part)) : undefined;
  const byId = new Map(
    (stored ? elements(stored, 'style') : []).map(style => [attribute(style, 'styleId'), style]),
  );
  const here = new OwnStyles(mainPartRoot(edit, 'styles'));
  const idHere = (id: string) => here.idOf(byId.get(id)!);
  const { lists } = numbering;
  return (id: string | undefined): StyledNumber | undefined => {
    const style = namesStyle(id);
    const chain = styles.chain(styles.paragraphStyleId(style), 'paragraph');
    // Those above it come along with the text.
    const known = chain.findLastIndex(each => idHere(each.id) !== undefined);
    if (known < 0) return undefined;
    const list = resolveNumPr(chain, undefined, numId => ({ numId, ...(lists && { lists }) }));
    if (!list || list.numId === '0') {
      const { numId = '0' } = styledList(edit.document.model, idHere(chain[known]!.id));
      return numId === '0'
        ? undefined
        : { numId: '0', level: 0, look: styles.paragraph(styles.bases, style).style };
    }
    if (chain.findIndex(each => each.id === list.numberingStyleId) > known) return undefined;
    const level = lists?.readLevel(list.numId, list.level).definition;
    return level && { ...list, look: styles.paragraph(styles.bases, style, list, level).style };
  };
}
