// Drop caps: a paragraph's first letters in a frame of their own, over several lines.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, creator, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface DropCapLook {
  readonly position: 'drop' | 'margin';
  /** How many lines it is high. */
  readonly lines: number;
  /** Points between it and the text. */
  readonly distance: number;
  /** That of the text without it. */
  readonly font?: string;
}

const frameOf = (paragraph: LosslessNode | undefined) => {
  const frame = first(first(paragraph, 'pPr'), 'framePr');
  return /^(?:drop|margin)$/.test(attribute(frame, 'dropCap') ?? '') ? frame : undefined;
};

/** The paragraph with the cap; the text that it belongs to follows it. */
function capAt({ paragraphs }: WordEditingDocument, paragraph: number): number | undefined {
  return [paragraph, paragraph - 1].find(index => frameOf(paragraphs[index]?.node));
}

/** Nothing for a paragraph without one. */
export function dropCapAt(document: WordEditingDocument, paragraph: number): DropCapLook | undefined {
  const cap = capAt(document, paragraph);
  const frame = cap === undefined ? undefined : frameOf(document.paragraph(cap)!.node);
  if (!frame) return undefined;
  const lines = Number(attribute(frame, 'lines'));
  const fonts = first(first(walk(document.paragraph(cap!)!.node, 'r')[0], 'rPr'), 'rFonts');
  const font = attribute(fonts, 'ascii') ?? attribute(fonts, 'hAnsi');
  return {
    ...(font && { font }),
    position: attribute(frame, 'dropCap') === 'margin' ? 'margin' : 'drop',
    lines: Number.isInteger(lines) && lines >= 1 ? Math.min(lines, 10) : 3,
    distance: Math.max(0, Number(attribute(frame, 'hSpace')) || 0) / 20,
  };
}

/** Without a look, the letter goes back into its text. */
export const setDropCap =
  (look: DropCapLook | undefined): WordCommand =>
  edit => {
    const { document, range } = edit;
    const cap = capAt(document, range.start.paragraph);
    const owner = cap === undefined ? range.start.paragraph : cap + 1;
    if (cap !== undefined) joinCap(edit, cap, owner);
    if (look) makeCap(edit, owner, look);
    return undefined;
  };

function joinCap(edit: WordEdit, cap: number, owner: number): void {
  const frame = edit.paragraph(cap);
  const text = edit.paragraph(owner);
  const letters = elements(frame).filter(each => !hasLocalName(each, 'pPr'));
  // It has the size of the text that it goes back into, which may have one of its own.
  const beside = first(walk(text, 'r')[0], 'rPr');
  const sizes = ['sz', 'szCs'].flatMap(name => first(beside, name) ?? []);
  for (const look of letters.flatMap(each => walk(each, 'rPr'))) {
    removeChildren(look, 'position', 'sz', 'szCs');
    for (const size of sizes) setChild(look, cloneTree(size));
  }
  for (const run of letters) {
    const look = first(run, 'rPr');
    if (look && !first(look)) remove(run, look);
  }
  opened(text).children.splice(first(text, 'pPr') ? 1 : 0, 0, ...letters);
  remove(edit.holder(cap), frame);
}

function makeCap(edit: WordEdit, owner: number, { position, lines, distance, font }: DropCapLook): void {
  const { prefix, document } = edit;
  const node = edit.paragraph(owner);
  const shown = flattenInline(node)
    .map(({ text }) => text)
    .join('');
  // A quotation mark goes along with its letter.
  const [letter] = /^[\p{P}]*[\p{L}\p{N}]\p{M}*/u.exec(shown) ?? [];
  if (!letter) throw new UserFacingError(tr('The paragraph begins with no letter.'));
  const items = positioned(splitItems(flattenInline(node), [letter.length], prefix, edit.nextId));
  const capital = create(`${prefix}:p`);
  rebuildInline(
    capital,
    items.filter(item => item.end <= letter.length && item.text !== ''),
    edit.nextId,
  );
  rebuildInline(
    node,
    items.filter(item => item.end > letter.length || item.text === ''),
    edit.nextId,
  );
  const named = creator(prefix);
  const own = first(node, 'pPr');
  const properties = own ? cloneTree(own) : create(`${prefix}:pPr`);
  removeChildren(properties, 'sectPr', 'ind', 'spacing', 'numPr');
  const anchors = position === 'margin' ? { hAnchor: 'page' } : {};
  const frame = {
    dropCap: position,
    lines,
    hSpace: Math.round(distance * 20),
    wrap: 'around',
    vAnchor: 'text',
    ...anchors,
  };
  setChild(properties, named('framePr', { ...frame, ...(position === 'drop' && { hAnchor: 'text' }) }));
  const height = paragraphModel(document, owner)?.runs.find(run => run.text.trim() !== '')?.font.size ?? 11;
  const line = Math.round(height * 1.15 * lines * 20);
  setChild(properties, create(`${prefix}:keepNext`));
  setChild(properties, named('spacing', { after: 0, line, lineRule: 'exact' }));
  setChild(properties, named('textAlignment', { val: 'baseline' }));
  opened(capital).children.unshift(properties);
  // Capitals are about two thirds as high as their font.
  const size = Math.round((height * 1.15 * (lines - 1) + height * 0.68) / 0.68);
  for (const run of walk(capital, 'r')) {
    const look = ensure(run, `${prefix}:rPr`);
    if (font) setChild(look, named('rFonts', { ascii: font, hAnsi: font, cs: font }));
    setChild(look, named('position', { val: -Math.round(lines * 2) }));
    setChild(look, named('sz', { val: size * 2 }));
  }
  const holder = edit.holder(owner);
  holder.children.splice(holder.children.indexOf(node), 0, capital);
}
