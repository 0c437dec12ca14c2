// Styles made and changed after the look of the selected text.

import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { inheritedFont, isSwitchedOn, stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { ParagraphChange } from '#docx/edit/format/paragraph-changes.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import { characterStyle } from '#docx/edit/format/run-changes.ts';
import { linkLevel } from '#docx/edit/lists/styled-levels.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { ensureStyle } from './ensure-style.ts';

/** What a paragraph and its text say themselves, apart from what no style can hold. */
interface OwnLook {
  readonly paragraph: readonly LosslessNode[];
  readonly text: readonly LosslessNode[];
}

const BESIDE = new Set(
  'pStyle rStyle rPr sectPr numPr lang pPrChange rPrChange ins del moveFrom moveTo'.split(' '),
);

/** A list is taken along only by a style that numbers its paragraphs. */
function ownLook({ document, range }: WordEdit, withList = false): OwnLook {
  const { node } = document.paragraph(range.start.paragraph)!;
  const runs = positioned(flattenInline(node)).filter(item => localName(item.node) === 'r' && !item.marker);
  const run = runs.find(item => item.end > range.start.offset) ?? runs.at(-1);
  const said = (properties: LosslessNode | undefined) =>
    (properties ? elements(properties) : []).filter(
      each => !BESIDE.has(localName(each)) || (withList && localName(each) === 'numPr'),
    );
  return { paragraph: said(first(node, 'pPr')), text: said(first(run?.node, 'rPr')) };
}

/** What a person changes of a style; what isn't named stays. */
export interface StyleChange {
  readonly name?: string;
  /** Ids of other styles. */
  readonly basedOn?: string;
  readonly next?: string;
  readonly text?: RunChange;
  readonly paragraph?: readonly ParagraphChange[];
}

/** Changes a style wherever it is used. A built-in one that the document doesn't have yet comes in first. */
export const changeStyle =
  (id: string, change: StyleChange): WordCommand =>
  edit => {
    const stored = ensureStyle(edit, id) ?? id;
    const root = writeMainPart(edit, 'styles');
    const style = elements(root, 'style').find(each => attribute(each, 'styleId') === stored);
    if (style) writeChange(edit, style, change, prefixOfRoot(root));
    return undefined;
  };

/** `prefix` is that of the part with the styles. */
function writeChange(edit: WordEdit, style: LosslessNode, change: StyleChange, prefix: string): void {
  const { name, basedOn, next, text, paragraph = [] } = change;
  const says = { name, basedOn, next };
  for (const [local, value] of Object.entries(says))
    if (value !== undefined) setHead(style, local, value, prefix);
  if (text) {
    const styles = stylesOf(edit.document.model);
    const base = inheritedFont(styles, attribute(first(style, 'basedOn'), 'val'));
    text(styleProperties(style, 'rPr', prefix), {
      prefix,
      inherits: switched => isSwitchedOn(base, switched),
      usesFont: family => listFont(edit, family),
    });
  }
  const properties = paragraph.length > 0 ? styleProperties(style, 'pPr', prefix) : undefined;
  for (const each of paragraph) each(properties!, prefix);
}

const HEAD = ['name', 'aliases', 'basedOn', 'next', 'link'];

/** What a style is called and what it goes by; an empty value takes it away. */
function setHead(style: LosslessNode, local: string, value: string, prefix: string): void {
  const old = first(style, local);
  if (old) remove(style, old);
  if (value === '') return;
  const before = HEAD.slice(0, HEAD.indexOf(local));
  const at = style.children.findLastIndex(
    each => typeof each !== 'string' && before.includes(localName(each)),
  );
  opened(style).children.splice(at + 1, 0, create(`${prefix}:${local}`, { [`${prefix}:val`]: value }));
}

const BEHIND = {
  pPr: ['rPr', 'tblPr', 'trPr', 'tcPr', 'tblStylePr'],
  rPr: ['tblPr', 'trPr', 'tcPr', 'tblStylePr'],
};

/** The style's own properties, made where there are none. */
function styleProperties(style: LosslessNode, local: 'pPr' | 'rPr', prefix: string): LosslessNode {
  const found = first(style, local);
  if (found) return opened(found);
  const made = opened(create(`${prefix}:${local}`));
  const at = style.children.findIndex(
    each => typeof each !== 'string' && BEHIND[local].includes(localName(each)),
  );
  opened(style).children.splice(at < 0 ? style.children.length : at, 0, made);
  return made;
}

/**
 * Makes a paragraph style of this name after the selected text, based on its present one, and gives it to the selected
 * paragraphs.
 */
export const createStyle =
  (name: string, change: StyleChange = {}): WordCommand =>
  edit => {
    const look = ownLook(edit);
    const { node } = edit.document.paragraph(edit.range.start.paragraph)!;
    const base =
      attribute(first(first(node, 'pPr'), 'pStyle'), 'val') ??
      stylesOf(edit.document.model).defaultParagraphStyle;
    const id = addStyle(edit, 'paragraph', name, base, look, change);
    takeStyle(edit, id, look);
    return undefined;
  };

/** The same for the selected text alone, whatever paragraph it stands in. */
export const createTextStyle =
  (name: string, change: StyleChange = {}): WordCommand =>
  edit => {
    const { text } = ownLook(edit);
    const id = addStyle(edit, 'character', name, undefined, { paragraph: [], text }, change);
    return takeTextStyle(id, text)(edit);
  };

/** The selected text has the style, and says nothing any more that it took from it. */
function takeTextStyle(id: string, look: readonly LosslessNode[]): WordCommand {
  const said = new Set(look.map(serialize));
  return formatText((properties, context) => {
    for (const each of elements(properties)) if (said.has(serialize(each))) remove(properties, each);
    characterStyle(id)(properties, context);
  });
}

/** Makes a style that nothing has yet, and answers its id. */
export const addParagraphStyle = (edit: WordEdit, name: string, change: StyleChange): string => {
  const base = stylesOf(edit.document.model).defaultParagraphStyle;
  return addStyle(edit, 'paragraph', name, base, { paragraph: [], text: [] }, change);
};

/** Answers the new style's id. */
function addStyle(
  edit: WordEdit,
  type: 'paragraph' | 'character',
  name: string,
  base: string | undefined,
  look: OwnLook,
  change: StyleChange,
): string {
  const root = opened(writeMainPart(edit, 'styles'));
  const stored = elements(root, 'style');
  const isTaken = (style: LosslessNode) =>
    attribute(first(style, 'name'), 'val')?.toLowerCase() === name.toLowerCase();
  if (stored.some(isTaken)) throw new UserFacingError(tr('There is a style “{name}” already.', { name }));
  const id = freeId(name, new Set(stored.map(style => attribute(style, 'styleId'))));
  const prefix = prefixOfRoot(root);
  const named = (local: string) => `${prefix}:${local}`;
  const says = (local: string, val: string) => create(named(local), { [named('val')]: val });
  const style = create(
    named('style'),
    { [named('type')]: type, [named('customStyle')]: 1, [named('styleId')]: id },
    [says('name', name), ...(base ? [says('basedOn', base)] : []), create(named('qFormat'))],
  );
  root.children.push(style);
  putLook(edit, style, look, prefix);
  writeChange(edit, style, change, prefix);
  return id;
}

/** Gives a style the look of the selected text, wherever it is used. */
export const updateStyle =
  (id: string): WordCommand =>
  edit => {
    const look = ownLook(edit, true);
    const root = writeMainPart(edit, 'styles');
    const style = elements(root, 'style').find(each => attribute(each, 'styleId') === id);
    if (!style) return undefined;
    if (attribute(style, 'type') === 'character') {
      putLook(edit, style, { paragraph: [], text: look.text }, prefixOfRoot(root));
      return takeTextStyle(id, look.text)(edit);
    }
    putLook(edit, style, look, prefixOfRoot(root));
    const list = look.paragraph.find(each => localName(each) === 'numPr');
    const numId = attribute(first(list, 'numId'), 'val') ?? '0';
    if (numId !== '0') linkLevel(edit, numId, Number(attribute(first(list, 'ilvl'), 'val') ?? 0), id);
    takeStyle(edit, id, look);
    return undefined;
  };

function freeId(name: string, used: ReadonlySet<string | undefined>): string {
  const stem = name.replace(/[^\p{L}\p{N}]/gu, '') || 'Style';
  let id = stem;
  for (let number = 1; used.has(id); number++) id = `${stem}${number}`;
  return id;
}

function putLook(edit: WordEdit, style: LosslessNode, { paragraph, text }: OwnLook, prefix: string): void {
  const source = first(edit.document.tree)!;
  for (const [local, properties] of [
    ['pPr', paragraph],
    ['rPr', text],
  ] as const) {
    if (properties.length === 0) continue;
    const holder = styleProperties(style, local, prefix);
    for (const property of properties) {
      const copy = withOwnPrefix(cloneTree(property), source, prefix);
      setProperty(holder, copy.name, {});
      holder.children[holder.children.indexOf(first(holder, localName(copy))!)] = copy;
    }
  }
}

/** The selected paragraphs have the style, and say nothing any more that it took from them. */
function takeStyle(edit: WordEdit, id: string, look: OwnLook): void {
  const { prefix, document } = edit;
  const said = new Set([...look.paragraph, ...look.text].map(serialize));
  const forget = (properties: LosslessNode) => {
    for (const each of elements(properties)) if (said.has(serialize(each))) remove(properties, each);
  };
  changeParagraphs(edit, (properties, paragraph) => {
    const isDefault = stylesOf(document.model).defaultParagraphStyle === id;
    forget(properties);
    setProperty(properties, `${prefix}:pStyle`, isDefault ? null : { [`${prefix}:val`]: id });
    const node = edit.paragraph(paragraph);
    for (const { node: run } of flattenInline(node)) {
      const own = Object.isFrozen(run) ? undefined : first(run, 'rPr');
      if (!own) continue;
      forget(own);
      if (first(own) === undefined) remove(run, own);
    }
  });
}
