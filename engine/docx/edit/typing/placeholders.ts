// Content controls that ask for text: their prompt is selected whole, typing takes its place, and it comes back when
// the control is emptied.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  isBefore,
  type NodeSelection,
  type OrderedSelection,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { controlInfo, inlineControls } from '#docx/edit/forms/controls.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { isWholeControl } from '#docx/edit/text/content-controls.ts';
import { flattenInline, paragraphText, positioned } from '#docx/edit/text/inline-items.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { tr } from '#types/tr.ts';

interface ControlSpan {
  readonly control: LosslessNode;
  readonly start: number;
  readonly end: number;
}

const showsPlaceholder = (control: LosslessNode) =>
  first(first(control, 'sdtPr'), 'showingPlcHdr') !== undefined;

/** The controls within a paragraph, each with the text that it covers; those inside others come later. */
function controlSpans(paragraph: LosslessNode): ControlSpan[] {
  const spans = new Map<LosslessNode, ControlSpan>();
  for (const { wrappers, start, end } of positioned(flattenInline(paragraph))) {
    for (const control of wrappers.filter(each => hasLocalName(each, 'sdt')))
      spans.set(control, { control, start: spans.get(control)?.start ?? start, end });
  }
  return [...spans.values()];
}

/** The control around whole paragraphs that shows its prompt. */
const aroundParagraph = (path: TreePath): LosslessNode | undefined =>
  path.slice(0, -1).findLast(node => hasLocalName(node, 'sdt') && showsPlaceholder(node));

/** The prompt within a paragraph. */
const promptIn = (paragraph: LosslessNode, offset: number): ControlSpan | undefined =>
  controlSpans(paragraph).findLast(
    ({ control, start, end }) => showsPlaceholder(control) && start <= offset && offset <= end && end > start,
  );

/** The prompt at a place, as a click selects it. */
export function placeholderAt(
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
): WordSelection | undefined {
  const { node, text } = document.paragraph(paragraph)!;
  const span = promptIn(node, offset);
  if (span) return { anchor: { paragraph, offset: span.start }, focus: { paragraph, offset: span.end } };
  const around = text === '' ? undefined : promptAround(document, paragraph);
  if (!around) return undefined;
  const end = { paragraph: around.last, offset: document.paragraph(around.last)!.text.length };
  return { anchor: { paragraph: around.first, offset: 0 }, focus: end };
}

/** The control around whole paragraphs that shows its prompt, with the first and the last of them. */
function promptAround(
  document: WordEditingDocument,
  paragraph: number,
): { readonly control: LosslessNode; readonly first: number; readonly last: number } | undefined {
  const control = aroundParagraph(document.pathOf(paragraph));
  if (!control) return undefined;
  const isWithin = (index: number) =>
    document.paragraph(index) !== undefined && document.pathOf(index).includes(control);
  let [first, last] = [paragraph, paragraph];
  while (isWithin(first - 1)) first--;
  while (isWithin(last + 1)) last++;
  return { control, first, last };
}

/** Whether the prompt at a place goes on in other paragraphs. */
export function hasLongPrompt(document: WordEditingDocument, place: WordPosition): boolean {
  const found = placeholderAt(document, place);
  return found !== undefined && found.anchor.paragraph < found.focus.paragraph;
}

/** Whether a caret stands at the end of a prompt within a line: the prompt itself is always selected whole. */
export function isBehindPrompt(document: WordEditingDocument, { anchor, focus }: WordSelection): boolean {
  if (!samePosition(anchor, focus)) return false;
  const { node } = document.paragraph(focus.paragraph)!;
  const isPrompt = (control: LosslessNode) => showsPlaceholder(control) && controlInfo(control) !== undefined;
  return (
    walkShared(node, 'showingPlcHdr').length > 0 &&
    inlineControls(node).some(
      ({ control, start, end }) => start < end && end === focus.offset && isPrompt(control),
    )
  );
}

/** The prompt around a place, whose edges are places of their own: keys select it whole. */
export function promptWith(document: WordEditingDocument, place: WordPosition): WordSelection | undefined {
  const { paragraph, offset } = place;
  const isInside = ({ control, start, end }: ControlSpan) =>
    start < offset && offset < end && showsPlaceholder(control);
  const span = inlineControls(document.paragraph(paragraph)!.node).find(isInside);
  if (span) return { anchor: { paragraph, offset: span.start }, focus: { paragraph, offset: span.end } };
  const found = placeholderAt(document, place);
  return found && isBefore(found.anchor, place) && isBefore(place, found.focus) ? found : undefined;
}

/** A paragraph's text with signs of objects in the place of prompts. */
export function withoutPrompts(document: WordEditingDocument, paragraph: number): string {
  const { node, text } = document.paragraph(paragraph)!;
  if (walkShared(node, 'showingPlcHdr').length === 0) return text;
  return inlineControls(node)
    .filter(({ control }) => showsPlaceholder(control))
    .reduce(
      (said, { start, end }) => said.slice(0, start) + '\uFFFC'.repeat(end - start) + said.slice(end),
      text,
    );
}

/** The prompt that a range lies in. */
function promptOver(
  document: WordEditingDocument,
  { start, end }: OrderedSelection,
): WordSelection | undefined {
  const found = placeholderAt(document, start);
  return found && !isBefore(found.focus, end) ? found : undefined;
}

/**
 * Puts a line of text in the place of a prompt: typed, in the control's own look, or the content of a pasted paragraph.
 * Nothing where no prompt is selected.
 */
export function fillPlaceholder(edit: WordEdit, line: string | LosslessNode): NodeSelection | undefined {
  const { document, range, prefix } = edit;
  const text = typeof line === 'string' ? line : paragraphText(line);
  const found = text === '' || text.includes('\n') ? undefined : promptOver(document, range);
  if (!found) return undefined;
  const { paragraph, offset } = range.start;
  const path = document.pathOf(paragraph);
  const around = promptIn(path.at(-1)!, offset) ? undefined : aroundParagraph(path);
  const owned = around ? edit.own(path.slice(0, path.indexOf(around) + 1)) : edit.paragraph(paragraph);
  const node = around ? walk(owned, 'p')[0]! : owned;
  const control = around ? owned : promptIn(node, offset)!.control;
  const properties = first(control, 'sdtPr')!;
  remove(properties, first(properties, 'showingPlcHdr')!);
  const filling =
    typeof line === 'string'
      ? [typedRun(first(properties, 'rPr'), prefix, text)]
      : elements(line).filter(each => !hasLocalName(each, 'pPr'));
  const content = first(control, 'sdtContent')!;
  const holder = around ? node : content;
  opened(holder).children = [...elements(holder, 'pPr'), ...filling];
  // Of a prompt of several lines, none stays behind the answer.
  if (around && elements(content).every(each => hasLocalName(each, 'p'))) opened(content).children = [node];
  return { anchor: { paragraph: node, offset: found.anchor.offset + text.length } };
}

function typedRun(own: LosslessNode | undefined, prefix: string, text: string): LosslessNode {
  const kept = own ? elements(own).filter(each => !isPromptStyle(each)) : [];
  const look = kept.length > 0 ? [create(`${prefix}:rPr`, {}, kept.map(cloneTree))] : [];
  return create(`${prefix}:r`, {}, [...look, ...textNodes(prefix, text)]);
}

/**
 * Call this before anything else takes the place of a prompt, and answers the range that goes: all of it, unless it is
 * `isExact`. Its control holds content from then on, which the next click would otherwise select like a prompt.
 */
export function endPrompt(edit: WordEdit, range: OrderedSelection, isExact = false): OrderedSelection {
  const { document } = edit;
  const found = promptOver(document, range);
  const { paragraph, offset } = range.start;
  // Before a prompt within a line, a caret means the text around.
  if (!found || (samePosition(range.start, range.end) && offset > 0 && offset === found.anchor.offset))
    return range;
  const path = document.pathOf(paragraph);
  const inline = promptIn(path.at(-1)!, offset);
  for (let index = found.anchor.paragraph; index <= found.focus.paragraph; index++)
    for (const look of walk(edit.paragraph(index), 'rPr'))
      for (const style of elements(look).filter(isPromptStyle)) remove(look, style);
  const around = aroundParagraph(path);
  const properties = inline
    ? first(promptIn(edit.paragraph(paragraph), offset)!.control, 'sdtPr')!
    : edit.own([...path.slice(0, path.indexOf(around!) + 1), first(around, 'sdtPr')!]);
  remove(properties, first(properties, 'showingPlcHdr')!);
  return isExact && found.anchor.paragraph < found.focus.paragraph
    ? range
    : { start: found.anchor, end: found.focus };
}

const isPromptStyle = (property: LosslessNode) =>
  localName(property) === 'rStyle' && attribute(property, 'val') === 'PlaceholderText';

/** When exactly a control's text is deleted, its prompt comes back; nothing where no control is emptied. */
export function clearControl(edit: WordEdit, { start, end } = edit.range): NodeSelection | undefined {
  if (edit.track || start.paragraph !== end.paragraph) return undefined;
  const [lo, hi] = [start.offset, end.offset];
  if (!clearedControl(edit.document.paragraph(start.paragraph)!.node, lo, hi)) return undefined;
  const node = edit.paragraph(start.paragraph);
  showPrompt(edit, clearedControl(node, lo, hi)!);
  return { anchor: { paragraph: node, offset: lo } };
}

/** The control of which exactly the text stands there. */
export function clearedControl(paragraph: LosslessNode, lo: number, hi: number): LosslessNode | undefined {
  if (lo >= hi || walkShared(paragraph, 'sdt').length === 0) return undefined;
  const control = controlSpans(paragraph).findLast(
    ({ control, start, end }) =>
      start === lo && end === hi && !isWholeControl(control) && !showsPlaceholder(control),
  )?.control;
  const content = first(control, 'sdtContent');
  const isTracked = ['ins', 'del', 'moveFrom', 'moveTo'].some(
    name => content && walk(content, name).length > 0,
  );
  return isTracked ? undefined : control;
}

/** Puts a control's own prompt, or a general one, in place of its content. */
export function showPrompt(edit: WordEdit, control: LosslessNode, usual?: string): void {
  const { document, prefix } = edit;
  const { package: pkg, part } = document.model;
  let properties = first(control, 'sdtPr');
  if (!properties) opened(control).children.unshift((properties = create(`${prefix}:sdtPr`)));
  ensureStyle(edit, 'PlaceholderText');
  opened(first(control, 'sdtContent')!).children = [ownPrompt(pkg, part, properties, prefix, usual)];
}

/** The text that asks for a control's content. Its properties say from then on that it shows. */
export function ownPrompt(
  pkg: OfficePackage,
  main: string,
  properties: LosslessNode,
  prefix: string,
  usual = tr('Click or tap here to enter text.'),
): LosslessNode {
  const name = attribute(first(first(properties, 'placeholder'), 'docPart'), 'val');
  return promptRun(properties, prefix, (name && promptText(pkg, main, name)) || usual);
}

const BEFORE_SHOWING_PLACEHOLDER = new Set('rPr alias lock placeholder tag id temporary'.split(' '));

function promptRun(properties: LosslessNode, prefix: string, text: string): LosslessNode {
  const own = first(properties, 'rPr');
  const look = own
    ? elements(own)
        .filter(each => localName(each) !== 'rStyle')
        .map(cloneTree)
    : [];
  const style = create(`${prefix}:rStyle`, { [`${prefix}:val`]: 'PlaceholderText' });
  const { children } = opened(properties);
  const last = children.findLastIndex(
    each => typeof each !== 'string' && BEFORE_SHOWING_PLACEHOLDER.has(localName(each)),
  );
  children.splice(last + 1, 0, create(`${prefix}:showingPlcHdr`));
  return create(`${prefix}:r`, {}, [
    create(`${prefix}:rPr`, {}, [style, ...look]),
    ...textNodes(prefix, text),
  ]);
}

/** The text of a prompt that the document keeps among its building blocks. */
function promptText(pkg: OfficePackage, main: string, name: string): string | undefined {
  const glossary = pkg.related(main, 'glossaryDocument');
  if (glossary === undefined || !pkg.has(glossary)) return undefined;
  const part = walk(storedTree(pkg, glossary), 'docPart').find(
    each => attribute(first(first(each, 'docPartPr'), 'name'), 'val') === name,
  );
  const body = first(part, 'docPartBody');
  return body && walk(body, 't').map(textContent).join('');
}
