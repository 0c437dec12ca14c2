// Whether the review shows what an edit did: rejecting its changes has to take it back.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { codeText } from '#docx/edit/references/fields/scan-fields.ts';
import { resolveBlocks, tidyTables } from '#docx/edit/review/resolving/resolve-changes.ts';
import { removeResolvedMoves } from '#docx/edit/review/resolving/resolved-moves.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { authorOf } from './changed-items.ts';

export type Reading = 'accepted' | 'rejected';

/**
 * Whether two versions of one story read alike once all changes in them are rejected, or accepted: in their text, its order,
 * and the tables, frames, controls and objects around it. Neither looks nor results of fields count. Given an author, only
 * their changes are rejected or accepted.
 */
export function readsAlike(
  before: WordEditingDocument,
  after: WordEditingDocument,
  as: Reading,
  author?: string,
): boolean {
  const [one, other] = changedPlaces(before.body, after.body);
  const read = (place: Place, { prefix }: WordEditingDocument) => textAs(as, place, prefix, author);
  return one.blocks === other.blocks || read(one, before) === read(other, after);
}

interface Place {
  readonly holder: LosslessNode;
  readonly blocks: readonly LosslessNode[];
  /** All that stands in front of them in the story. */
  readonly before: readonly LosslessNode[];
}

/** What the versions don't share, with the block behind it: text may run together with that. */
function changedPlaces(
  one: LosslessNode,
  other: LosslessNode,
  before: readonly LosslessNode[] = [],
): readonly [Place, Place] {
  const [a, b] = [elements(one), elements(other)];
  let start = 0;
  while (start < a.length && a[start] === b[start]) start++;
  let shared = 0;
  while (shared < Math.min(a.length, b.length) - start && a.at(-1 - shared) === b.at(-1 - shared)) shared++;
  const preceding = [...before, ...a.slice(0, start)];
  const [mine, theirs] = [a[start], b[start]];
  const isAlone = a.length === b.length && a.length - shared === start + 1;
  if (isAlone && holdsBlocks(mine!) && mine!.name === theirs!.name)
    return changedPlaces(mine!, theirs!, preceding);
  const place = (holder: LosslessNode, all: readonly LosslessNode[]): Place => ({
    holder,
    blocks: all.slice(start, all.length - Math.max(0, shared - 1)),
    before: preceding,
  });
  return [place(one, a), place(other, b)];
}

const holdsBlocks = (node: LosslessNode) => anyLocalName(node, ['tbl', 'tr', 'tc', 'sdt', 'sdtContent']);

function textAs(
  as: Reading,
  { holder, blocks, before }: Place,
  prefix: string,
  author: string | undefined,
): string {
  let ids = 0;
  const newId = () => String(++ids);
  const copy = opened({ ...holder, children: blocks.map(cloneTree) });
  const context = { prefix, nextId: newId, newParaId: newId };
  const isChosen = (record: LosslessNode) => author === undefined || authorOf(record) === author;
  resolveBlocks(copy, { accept: as === 'accepted', isChosen, context });
  tidyTables(copy, prefix);
  removeResolvedMoves(copy);
  return new StoryReader(openFields(before)).read(copy);
}

/** How many fields begin in these and don't end there. */
const openFields = (nodes: readonly LosslessNode[]): number =>
  nodes
    .flatMap(node => walkShared(node, 'fldChar'))
    .map(mark => ({ begin: 1, end: -1 })[attribute(mark, 'fldCharType') ?? ''] ?? 0)
    .reduce((sum, each) => sum + each, 0);

class StoryReader {
  /** A table of contents, for one, is a field over many paragraphs. */
  #open: number;

  constructor(open: number) {
    this.#open = open;
  }

  read(holder: LosslessNode): string {
    return elements(holder)
      .map(block => {
        if (hasLocalName(block, 'p')) return this.#paragraph(block);
        if (hasLocalName(block, 'tcPr')) return spanOf(block);
        return holdsBlocks(block) ? `<${localName(block)}>${this.read(block)}` : '';
      })
      .join('');
  }

  #paragraph(paragraph: LosslessNode): string {
    const wasOpen = this.#open > 0;
    this.#open += openFields([paragraph]);
    if (wasOpen) return '';
    const frame = first(first(paragraph, 'pPr'), 'framePr') ? '<frame>' : '';
    return `${frame}${this.#open > 0 ? codeIn(paragraph) : inlineText(flattenInline(paragraph))}\n`;
  }
}

const codeIn = (node: LosslessNode) => `{${walk(node, 'instrText').map(codeText).join('').trim()}}`;

const spanOf = (properties: LosslessNode) =>
  ['gridSpan', 'vMerge']
    .map(name => first(properties, name))
    .map(each => (each ? `<${localName(each)} ${attribute(each, 'val') ?? ''}>` : ''))
    .join('');

function inlineText(items: readonly InlineItem[]): string {
  let around = 0;
  const texts = items.map(item => {
    if (item.text === '' && !item.parts) return '';
    const controls = item.wrappers.filter(each => hasLocalName(each, 'sdt')).length;
    const edge = controls === around ? '' : `<controls ${controls}>`;
    around = controls;
    return edge + itemText(item);
  });
  return texts.join('') + (around > 0 ? '<controls 0>' : '');
}

function itemText({ node, text, atomic, parts }: InlineItem): string {
  if (hasLocalName(node, 'fldSimple')) return `{${(attribute(node, 'instr') ?? '').trim()}}`;
  if (parts) {
    const code = parts
      .map(part => codeIn(part.node).slice(1, -1))
      .join('')
      .trim();
    return `{${code}}${/^FORM/i.test(code) ? text : ''}`;
  }
  if (!atomic || !hasLocalName(node, 'r')) return text;
  const kind = elements(node).find(each => /^(?:ruby|(?:foot|end)noteReference)$/.test(localName(each)));
  return kind ? `<${localName(kind)}>${text}` : text;
}
