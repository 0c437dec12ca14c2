// The text of a stored paragraph as carets count it: its content as a list of items, each with its characters.
//
// Typing, formatting and pasting cut this list and write it back (`rebuild-inline.ts`). What they don't know keeps
// its place as an item of no width. Offsets are those of `WordTextRun.source.offset`: layout and editor agree.
import { rememberedOnceFrozen } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { documentName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { codeText } from '#docx/edit/references/fields/scan-fields.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { isDrawnByCode } from '#docx/read/fields/drawn-by-code.ts';
import { isWholeControl } from './content-controls.ts';
import { objectText } from './object-text.ts';
import { partText, runText, TEXT } from './run-text.ts';

export interface InlineItem {
  /** A run, a field, a control, a range marker. It belongs to the paragraph, or was made by cutting one of its runs. */
  readonly node: LosslessNode;
  /** The links, controls and tracked changes around it, outermost first. */
  readonly wrappers: readonly LosslessNode[];
  readonly text: string;
  /** One object: it is selected, cut and deleted only whole. */
  readonly atomic?: boolean;
  /** It has no width and stands between characters. */
  readonly marker?: boolean;
  /** Of a field: the runs from its beginning to its end. */
  readonly parts?: readonly InlineItem[];
}

export interface PlacedItem extends InlineItem {
  readonly start: number;
  readonly end: number;
}

/** An item before fields are put together. */
interface Leaf extends InlineItem {
  readonly field?: FieldMark;
}

type FieldMark = 'begin' | 'separate' | 'end';

const WRAPPERS = new Set('hyperlink ins del moveFrom moveTo smartTag customXml dir bdo'.split(' '));

/** Spelling marks are found again; properties belong to the element around them. */
const SKIPPED = new Set('pPr proofErr sdtPr sdtEndPr smartTagPr customXmlPr'.split(' '));

export function flattenInline(paragraph: LosslessNode): InlineItem[] {
  return groupFields([...leavesIn(paragraph, [])]);
}

export function positioned(items: readonly InlineItem[]): PlacedItem[] {
  let end = 0;
  return items.map(item => {
    const start = end;
    end += item.text.length;
    return { ...item, start, end };
  });
}

/** The paragraph's characters; kept for paragraphs that can't change any more. */
export const paragraphText = rememberedOnceFrozen((paragraph: LosslessNode): string =>
  textOf(flattenInline(paragraph)),
);

const textOf = (items: readonly InlineItem[]) => items.map(item => item.text).join('');

function* leavesIn(parent: LosslessNode, wrappers: readonly LosslessNode[]): Generator<Leaf> {
  for (const node of elements(parent)) {
    const name = localName(node);
    if (SKIPPED.has(name)) continue;
    if (name === 'r') yield* runLeaves(node, wrappers);
    else if (WRAPPERS.has(name)) yield* wrapped(node, node, wrappers);
    else if (name === 'sdt') yield* controlLeaves(node, wrappers);
    else yield { node, wrappers, ...shownAs(node, name) };
  }
}

/** What stands in a wrapper; an empty one keeps its place. */
function* wrapped(
  wrapper: LosslessNode,
  content: LosslessNode,
  wrappers: readonly LosslessNode[],
): Generator<Leaf> {
  let isEmpty = true;
  for (const leaf of leavesIn(content, [...wrappers, wrapper])) {
    isEmpty = false;
    yield leaf;
  }
  if (isEmpty) yield { node: wrapper, wrappers, text: '', marker: true };
}

function* controlLeaves(control: LosslessNode, wrappers: readonly LosslessNode[]): Generator<Leaf> {
  const content = first(control, 'sdtContent');
  if (content === undefined) yield { node: control, wrappers, text: '', marker: true };
  else if (isWholeControl(control)) {
    const text = textOf(flattenInline(content));
    yield { node: control, wrappers, text, atomic: true, marker: text === '' };
  } else yield* wrapped(control, content, wrappers);
}

/** Elements beside the runs of a paragraph. */
function shownAs(node: LosslessNode, name: string): Pick<InlineItem, 'text' | 'atomic' | 'marker'> {
  switch (name) {
    case 'fldSimple':
      return { text: textOf(flattenInline(node)), atomic: true };
    case 'oMath':
      return { text: OBJECT_CHARACTER, atomic: true };
    case 'oMathPara': {
      const equations = elements(node, 'oMath').map(() => OBJECT_CHARACTER);
      return { text: equations.join('\n'), atomic: true };
    }
    case 'AlternateContent': {
      const branch = first(node, 'Fallback') ?? first(node, 'Choice');
      return { text: branch ? textOf(flattenInline(branch)) : '', atomic: true };
    }
    default:
      return { text: '', marker: true };
  }
}

/** A run of plain text is one item; each object and field mark in a run becomes a run of its own. */
function* runLeaves(run: LosslessNode, wrappers: readonly LosslessNode[]): Generator<Leaf> {
  const parts = elements(run).filter(part => localName(part) !== 'rPr');
  if (parts.every(isPlain)) {
    const text = runText(run);
    if (parts.length > 0) yield { node: run, wrappers, text, ...(text === '' && { marker: true }) };
    return;
  }
  let plain: LosslessNode[] = [];
  for (const part of [...parts, undefined]) {
    if (part && isPlain(part)) {
      plain.push(part);
      continue;
    }
    const text = plain.map(partText).join('');
    if (text !== '') yield { node: runWith(run, plain, parts), wrappers, text };
    plain = [];
    if (part) yield { node: runWith(run, [part], parts), wrappers, ...specialPart(part) };
  }
}

function isPlain(part: LosslessNode): boolean {
  const name = localName(part);
  if (name === 'lastRenderedPageBreak') return true;
  return TEXT.has(name) && !(name === 'br' && /^(?:page|column)$/.test(attribute(part, 'type') ?? ''));
}

/** The run itself when it holds nothing else. */
function runWith(
  run: LosslessNode,
  parts: readonly LosslessNode[],
  all: readonly LosslessNode[],
): LosslessNode {
  if (parts.length === all.length) return run;
  const properties = first(run, 'rPr');
  const children = [...(properties ? [properties] : []), ...parts].map(cloneTree);
  return { name: run.name, open: run.open, close: run.close, children };
}

function specialPart(part: LosslessNode): Omit<Leaf, 'node' | 'wrappers'> {
  switch (localName(part)) {
    case 'fldChar':
      return {
        text: '',
        atomic: true,
        marker: true,
        field: attribute(part, 'fldCharType') as FieldMark,
      };
    case 'br':
    case 'footnoteReference':
    case 'endnoteReference':
    case 'footnoteRef':
    case 'endnoteRef':
      return { text: OBJECT_CHARACTER, atomic: true };
    case 'sym':
    case 'ptab':
      return { text: partText(part), atomic: true };
    case 'ruby': {
      const base = first(part, 'rubyBase');
      return { text: base ? textOf(flattenInline(base)) : '', atomic: true };
    }
    case 'drawing':
    case 'pict':
    case 'object':
    case 'AlternateContent': {
      const text = objectText(part);
      return { text, atomic: true, ...(text === '' && { marker: true }) };
    }
    default:
      return { text: '', atomic: true, marker: true };
  }
}

/** Makes one item of each field, and one without width of each beginning whose end is in a later paragraph. */
function groupFields(leaves: readonly Leaf[]): InlineItem[] {
  let items: InlineItem[] = [];
  for (let at = 0; at < leaves.length; at++) {
    const leaf = leaves[at]!;
    if (leaf.field === 'separate') {
      // Everything so far belongs to an instruction that began earlier.
      items = [fieldGroup([...items.flatMap(item => item.parts ?? item), leaf], '')];
    } else if (leaf.field === 'begin') {
      const { separate, end: closing } = fieldEnds(leaves, at);
      const isLink =
        separate !== undefined && closing !== undefined && isPlainLink(leaves, at, separate, closing);
      const end = isLink ? undefined : closing;
      const last = end ?? separate ?? leaves.length - 1;
      const parts = leaves.slice(at, last + 1);
      items.push(fieldGroup(parts, end === undefined ? '' : resultText(parts)));
      at = last;
    } else items.push(leaf);
  }
  return items;
}

/** Whether a field is a link around text, in which one writes as in other text. */
function isPlainLink(leaves: readonly Leaf[], begin: number, separate: number, end: number): boolean {
  const code = leaves.slice(begin, separate).map(({ node }) => codeText(node));
  const shown = leaves.slice(separate + 1, end);
  return (
    /^\s*HYPERLINK\b/i.test(code.join('')) &&
    shown.some(({ text }) => text !== '') &&
    !shown.some(({ field }) => field)
  );
}

function fieldGroup(parts: readonly InlineItem[], text: string): InlineItem {
  const children = parts.map(part => part.node);
  const node: LosslessNode = { name: documentName, open: '', close: '', children };
  const [begin, end] = [parts[0]!.wrappers, parts.at(-1)!.wrappers];
  const wrappers = begin.filter((each, at) => each === end[at]);
  return { node, wrappers, parts, text, atomic: true, ...(text === '' && { marker: true }) };
}

function fieldEnds(
  leaves: readonly Leaf[],
  begin: number,
): { readonly separate?: number; readonly end?: number } {
  let depth = 0;
  let separate: number | undefined;
  for (let at = begin; at < leaves.length; at++) {
    const { field } = leaves[at]!;
    if (field === 'begin') depth++;
    if (field === 'separate' && depth === 1) separate = at;
    if (field === 'end' && --depth === 0) return { end: at, ...(separate !== undefined && { separate }) };
  }
  return separate === undefined ? {} : { separate };
}

/**
 * What a field shows: its text outside every instruction. A check box of its own size is one character, as are a list
 * without a stored text and others drawn by their code.
 */
function resultText(parts: readonly Leaf[]): string {
  const mark = first(parts[0]!.node, 'fldChar')!;
  if (isDrawnCheckbox(mark)) return OBJECT_CHARACTER;
  const separated: boolean[] = [];
  let text = '';
  for (const part of parts) {
    if (part.field === 'begin') separated.push(false);
    else if (part.field === 'separate') separated[separated.length - 1] = true;
    else if (part.field === 'end') separated.pop();
    else if (separated.every(Boolean)) text += part.text;
  }
  const isDrawn =
    text === '' &&
    (first(first(mark, 'ffData'), 'ddList') !== undefined ||
      isDrawnByCode(parts.map(({ node }) => codeText(node)).join('')));
  return isDrawn ? OBJECT_CHARACTER : text;
}

/** Whether a form's check box is drawn at a size instead of showing its result. */
function isDrawnCheckbox(fieldCharacter: LosslessNode): boolean {
  const [box] = walk(fieldCharacter, 'checkBox');
  const size = Number(attribute(first(box, 'size'), 'val'));
  if (Number.isFinite(size) && size > 0) return true;
  const automatic = first(box, 'sizeAuto');
  const value = attribute(automatic, 'val') ?? 'true';
  return automatic !== undefined && !/^(?:0|false|off)$/i.test(value);
}
