// Content controls that ask for text: their prompt is selected whole, typing takes its place, and it comes back when
// the control is emptied.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { NodeSelection, WordPosition, WordSelection } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { isWholeControl } from '#docx/edit/text/content-controls.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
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

/** The control around a whole paragraph that shows its prompt. */
const aroundParagraph = (path: TreePath): LosslessNode | undefined =>
  path.slice(0, -1).findLast(node => hasLocalName(node, 'sdt') && showsPlaceholder(node));

/** The prompt at a place, as a click selects it. */
export function placeholderAt(
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
): WordSelection | undefined {
  const { node, text } = document.paragraph(paragraph)!;
  const span = controlSpans(node).findLast(
    ({ control, start, end }) => showsPlaceholder(control) && start <= offset && offset <= end && end > start,
  );
  const whole = !span && text !== '' && aroundParagraph(document.pathOf(paragraph));
  if (!span && !whole) return undefined;
  const { start, end } = span ?? { start: 0, end: text.length };
  return { anchor: { paragraph, offset: start }, focus: { paragraph, offset: end } };
}

/** Types over a prompt, in the control's own look; nothing where none is selected. */
export function fillPlaceholder(edit: WordEdit, text: string): NodeSelection | undefined {
  const { document, range, prefix } = edit;
  const { paragraph, offset } = range.start;
  const found = text === '' || text.includes('\n') ? undefined : placeholderAt(document, range.start);
  if (!found || range.end.paragraph !== paragraph || range.end.offset > found.focus.offset) return undefined;
  const path = document.pathOf(paragraph);
  const around = aroundParagraph(path);
  const owned = around ? edit.own(path.slice(0, path.indexOf(around) + 1)) : edit.paragraph(paragraph);
  const node = around ? walk(owned, 'p')[0]! : owned;
  const control = around
    ? owned
    : controlSpans(node).findLast(
        span => showsPlaceholder(span.control) && span.start <= offset && offset <= span.end,
      )!.control;
  const properties = first(control, 'sdtPr')!;
  remove(properties, first(properties, 'showingPlcHdr')!);
  const own = first(properties, 'rPr');
  const look = own
    ? elements(own)
        .filter(each => !isPromptStyle(each))
        .map(cloneTree)
    : [];
  const children = [
    ...(look.length > 0 ? [create(`${prefix}:rPr`, {}, look)] : []),
    ...textNodes(prefix, text),
  ];
  const run = create(`${prefix}:r`, {}, children);
  const holder = around ? node : first(control, 'sdtContent')!;
  opened(holder).children = [...elements(holder, 'pPr'), run];
  const start = found.anchor.offset;
  return { anchor: { paragraph: node, offset: start + text.length } };
}

const isPromptStyle = (property: LosslessNode) =>
  localName(property) === 'rStyle' && attribute(property, 'val') === 'PlaceholderText';

/** When exactly a control's text is deleted, its prompt comes back; nothing where no control is emptied. */
export function clearControl(edit: WordEdit): NodeSelection | undefined {
  const { document, range, track } = edit;
  const { start, end } = range;
  if (track || start.paragraph !== end.paragraph || start.offset >= end.offset) return undefined;
  const isCleared = ({ control, ...span }: ControlSpan) =>
    span.start === start.offset &&
    span.end === end.offset &&
    !isWholeControl(control) &&
    !showsPlaceholder(control);
  if (!controlSpans(document.paragraph(start.paragraph)!.node).some(isCleared)) return undefined;
  const node = edit.paragraph(start.paragraph);
  const { control } = controlSpans(node).findLast(isCleared)!;
  const content = first(control, 'sdtContent')!;
  if (['ins', 'del', 'moveFrom', 'moveTo'].some(name => walk(content, name).length > 0)) return undefined;
  showPrompt(edit, control);
  return { anchor: { paragraph: node, offset: start.offset } };
}

/** Puts a control's own prompt, or a general one, in place of its content. */
export function showPrompt(edit: WordEdit, control: LosslessNode, usual?: string): void {
  const { document, prefix } = edit;
  let properties = first(control, 'sdtPr');
  if (!properties) opened(control).children.unshift((properties = create(`${prefix}:sdtPr`)));
  const name = attribute(first(first(properties, 'placeholder'), 'docPart'), 'val');
  const text = (name && promptText(document, name)) || usual || tr('Click or tap here to enter text.');
  ensureStyle(edit, 'PlaceholderText');
  opened(first(control, 'sdtContent')!).children = [promptRun(properties, prefix, text)];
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
function promptText({ package: pkg, model }: WordEditingDocument, name: string): string | undefined {
  const glossary = pkg.related(model.part, 'glossaryDocument');
  if (glossary === undefined || !pkg.has(glossary)) return undefined;
  const part = walk(storedTree(pkg, glossary), 'docPart').find(
    each => attribute(first(first(each, 'docPartPr'), 'name'), 'val') === name,
  );
  const body = first(part, 'docPartBody');
  return body && walk(body, 't').map(textContent).join('');
}
