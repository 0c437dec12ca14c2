// Content controls: which ones stand at a place, and what can be said of them.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, valueIn, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { OrderedSelection, WordPosition } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { runText } from '#docx/edit/text/run-text.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { isOn } from './form-fields.ts';

export type ControlKind = 'richText' | 'text' | 'date' | 'checkbox' | 'dropDown' | 'comboBox' | 'picture';
export type ControlAppearance = 'boundingBox' | 'tags' | 'hidden';

export interface ListChoice {
  readonly displayText: string;
  readonly value: string;
}

export interface ControlInfo {
  readonly kind: ControlKind;
  readonly title: string;
  readonly tag: string;
  readonly appearance: ControlAppearance;
  /** Its content can't be changed; the control can't be deleted. */
  readonly contentLocked: boolean;
  readonly deleteLocked: boolean;
  readonly dataBound: boolean;
  /** It shows its prompt. */
  readonly placeholder: boolean;
  readonly checked: boolean;
  readonly dateFormat: string;
  readonly language: string;
  /** As `yyyy-MM-dd`; empty without one. */
  readonly date: string;
  readonly choices: readonly ListChoice[];
  /** Of a list: the value that was chosen. */
  readonly value: string;
}

const KINDS = {
  date: 'date',
  checkbox: 'checkbox',
  dropDownList: 'dropDown',
  comboBox: 'comboBox',
  picture: 'picture',
  text: 'text',
} as const;

/** Controls of other parts of the program: citations, tables of contents, covers. */
const HOLDERS = new Set('bibliography citation docPartList docPartObj equation group'.split(' '));

export const controlProperties = (control: LosslessNode): LosslessNode | undefined => first(control, 'sdtPr');

/** The element that says of which kind a control is. */
export const kindElement = (properties: LosslessNode | undefined): LosslessNode | undefined =>
  properties && elements(properties).find(each => localName(each) in KINDS);

/** Nothing for a control that isn't a person's own, such as a table of contents. */
export function controlInfo(control: LosslessNode | undefined): ControlInfo | undefined {
  const properties = control && controlProperties(control);
  const own = kindElement(properties);
  if (!properties || (!own && elements(properties).some(each => HOLDERS.has(localName(each)))))
    return undefined;
  const lock = valueIn(properties, 'lock') ?? '';
  const kind = own ? KINDS[localName(own) as keyof typeof KINDS] : 'richText';
  const choices = own ? elements(own, 'listItem').map(choiceOf) : [];
  return {
    kind,
    title: valueIn(properties, 'alias') ?? '',
    tag: valueIn(properties, 'tag') ?? '',
    appearance: (valueIn(properties, 'appearance') ?? 'boundingBox') as ControlAppearance,
    contentLocked: /^(?:sdtC|c)ontentLocked$/.test(lock),
    deleteLocked: /^sdt(?:Content)?Locked$/.test(lock),
    dataBound: first(properties, 'dataBinding') !== undefined,
    placeholder: isOn(first(properties, 'showingPlcHdr')),
    checked: kind === 'checkbox' && /^(?:1|true|on)$/i.test(valueIn(own, 'checked') ?? '0'),
    dateFormat: valueIn(own, 'dateFormat') ?? 'M/d/yyyy',
    language: valueIn(own, 'lid') ?? 'en-US',
    date: attribute(own, 'fullDate')?.slice(0, 10) ?? '',
    choices,
    value:
      attribute(own, 'lastValue') ?? choices.find(each => each.displayText === shownIn(control))?.value ?? '',
  };
}

function choiceOf(item: LosslessNode): ListChoice {
  const value = attribute(item, 'value') ?? '';
  return { displayText: attribute(item, 'displayText') ?? value, value };
}

const shownIn = (control: LosslessNode) => walkShared(control, 'r').map(runText).join('');

/** A control at a place: within one paragraph, or around whole ones. */
export interface FoundControl {
  readonly control: LosslessNode;
  readonly info: ControlInfo;
  readonly paragraph: number;
  /** Its text in that paragraph. */
  readonly start: number;
  readonly end: number;
  /** Its number among the paragraph's own controls; nothing for one around the paragraph. */
  readonly inline?: number;
}

interface ControlSpan {
  readonly control: LosslessNode;
  readonly start: number;
  readonly end: number;
}

/** The controls within a paragraph; those inside others come later. */
export function inlineControls(paragraph: LosslessNode): readonly ControlSpan[] {
  if (walkShared(paragraph, 'sdt').length === 0) return [];
  const spans = new Map<LosslessNode, ControlSpan>();
  for (const { node, wrappers, start, end } of positioned(flattenInline(paragraph))) {
    for (const control of [...wrappers, node].filter(each => hasLocalName(each, 'sdt')))
      spans.set(control, { control, start: spans.get(control)?.start ?? start, end });
  }
  return [...spans.values()];
}

/** Whether a control for plain text may hold several lines. */
export const takesLines = (control: LosslessNode): boolean =>
  /^(?:1|true|on)$/.test(attribute(kindElement(controlProperties(control)), 'multiLine') ?? '');

/** Those that touch a place, the innermost first. */
export function controlsAt(
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
): readonly FoundControl[] {
  const { node, text } = document.paragraph(paragraph)!;
  const own = inlineControls(node)
    .map((span, inline) => ({ ...span, inline }))
    .filter(({ start, end }) => start <= offset && offset <= end)
    .toReversed();
  const around = document
    .pathOf(paragraph)
    .filter(each => hasLocalName(each, 'sdt'))
    .toReversed()
    .map(control => ({ control, start: 0, end: text.length }));
  return [...own, ...around].flatMap(found => {
    const info = controlInfo(found.control);
    return info ? [{ ...found, info, paragraph }] : [];
  });
}

/** The one into which a caret writes: between two, that which ends there. */
export function controlWithCaret(
  document: WordEditingDocument,
  place: WordPosition,
): FoundControl | undefined {
  const found = controlsAt(document, place);
  return found.find(each => each.inline !== undefined && each.start < place.offset) ?? found[0];
}

/** Whether a control within the line begins or ends at a place, which may mean its text or what stands beside. */
export const isControlEdge = (
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
  edge: 'start' | 'end',
): boolean =>
  inlineControls(document.paragraph(paragraph)!.node).some(
    span => span.start < span.end && span[edge] === offset && controlInfo(span.control) !== undefined,
  );

/** The innermost control at the beginning of a selection, or the first one in it. */
export function controlIn(
  document: WordEditingDocument,
  { start, end }: OrderedSelection,
): FoundControl | undefined {
  const { node, text } = document.paragraph(start.paragraph)!;
  const until = start.paragraph === end.paragraph ? end.offset : text.length;
  const next = inlineControls(node).find(span => span.start >= start.offset && span.end <= until);
  return (
    controlsAt(document, start)[0] ??
    (next && controlsAt(document, { paragraph: start.paragraph, offset: next.start })[0])
  );
}

/** The control as the edit may write it. */
export function ownControl(edit: WordEdit, { paragraph, inline, control }: FoundControl): LosslessNode {
  if (inline !== undefined) return inlineControls(edit.paragraph(paragraph))[inline]!.control;
  return edit.own(pathTo(edit.document.pathOf(paragraph), control));
}

const pathTo = (path: TreePath, node: LosslessNode): TreePath => path.slice(0, path.indexOf(node) + 1);
