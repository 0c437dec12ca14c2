// Fields of a letter that go on in later paragraphs, such as a choice between two texts of several lines. They stand in one
// paragraph while the letter is written; marks in it hold what parted the paragraphs.
import { attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, parentOf, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { fieldMarks } from '#docx/edit/references/fields/scan-fields.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';

/** Where a paragraph ended, with its properties. */
const ENDED = 'ended-paragraph';

export const isParagraphEnd = ({ name }: LosslessNode): boolean => name === ENDED;

const written = /^\s*(?:IF|SET|ASK|FILLIN|QUOTE|MERGEFIELD|ADDRESSBLOCK|GREETINGLINE)\b/i;

/** How many fields begin in an element and don't end there. */
const openFields = (element: LosslessNode): number =>
  walk(element, 'r')
    .flatMap(fieldMarks)
    .reduce((open, mark) => open + (mark === 'begin' ? 1 : mark === 'end' ? -1 : 0), 0);

const isWritten = (paragraph: LosslessNode): boolean => {
  const pieces = flattenInline(paragraph).map(codePieces).findLast(Boolean);
  return typeof pieces?.[0] === 'string' && written.test(pieces[0]);
};

/** The paragraphs that were made of several. */
export function joinLongFields(letter: LosslessNode): readonly LosslessNode[] {
  const joined: LosslessNode[] = [];
  for (const paragraph of walk(letter, 'p')) {
    if (joined.includes(paragraph) || openFields(paragraph) <= 0 || !isWritten(paragraph)) continue;
    const parent = parentOf(letter, paragraph);
    const whole = parent && joinedFrom(parent, paragraph);
    if (whole) joined.push(whole);
  }
  return joined;
}

function joinedFrom(parent: LosslessNode, paragraph: LosslessNode): LosslessNode | undefined {
  const blocks = elements(parent);
  const from = blocks.indexOf(paragraph);
  let open = 0;
  const length = blocks.slice(from).findIndex(block => (open += openFields(block)) <= 0) + 1;
  const taken = blocks.slice(from, from + length);
  const last = taken.at(-1);
  const isPlain = taken.every(
    block => /(?:^|:)(?:p|tbl)$/.test(block.name) && (block === last || walk(block, 'sectPr').length === 0),
  );
  if (length < 2 || !last || !hasLocalName(last, 'p') || !isPlain) return undefined;
  const content = taken.flatMap(block => {
    if (!hasLocalName(block, 'p')) return [block];
    const own = elements(block).filter(each => !hasLocalName(each, 'pPr'));
    return block === last ? own : [...own, create(ENDED, {}, elements(block, 'pPr'))];
  });
  const whole = opened({ ...last, children: [...elements(last, 'pPr'), ...content] });
  parent.children.splice(parent.children.indexOf(paragraph), 0, whole);
  const gone = new Set<LosslessNode | string>(taken);
  parent.children = parent.children.filter(each => !gone.has(each));
  return whole;
}

/** What is left of them becomes paragraphs of its own again, each with an id of its own. */
export function partLongFields(
  letter: LosslessNode,
  joined: readonly LosslessNode[],
  newParaId: () => string,
): void {
  for (const whole of joined) {
    const parent = parentOf(letter, whole);
    if (!parent) continue;
    const blocks: LosslessNode[] = [];
    let line: LosslessNode[] = [];
    const endLine = (properties: readonly LosslessNode[]) => {
      blocks.push(opened({ ...whole, children: [...properties, ...line] }));
      line = [];
    };
    for (const each of elements(whole)) {
      if (isParagraphEnd(each)) endLine(elements(each));
      else if (hasLocalName(each, 'tbl')) {
        if (line.length > 0) endLine([]);
        blocks.push(each);
      } else if (!hasLocalName(each, 'pPr')) line.push(each);
    }
    const properties = first(whole, 'pPr');
    endLine(properties ? [properties] : []);
    const id = attributeName(whole, 'paraId');
    if (id)
      for (const line of blocks.slice(0, -1))
        if (hasLocalName(line, 'p')) setAttribute(line, id, newParaId());
    parent.children.splice(parent.children.indexOf(whole), 1, ...blocks);
  }
}
