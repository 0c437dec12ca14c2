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
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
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
  /** The lines beside it as they are laid out; without this they are reckoned. */
  readonly beside?: LineBeside;
}

/** In points; the baseline counts from the line's top. */
export interface LineBeside {
  readonly height: number;
  readonly baseline: number;
}

const frameOf = (paragraph: LosslessNode | undefined) => {
  const frame = first(first(paragraph, 'pPr'), 'framePr');
  return /^(?:drop|margin)$/.test(attribute(frame, 'dropCap') ?? '') ? frame : undefined;
};

/** The paragraph with the cap; the text that it belongs to follows it. */
function capAt({ paragraphs }: WordEditingDocument, paragraph: number): number | undefined {
  return [paragraph, paragraph - 1].find(index => frameOf(paragraphs[index]?.node) && paragraphs[index + 1]);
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

/** Of capitals to the size of their font. */
const capitalHeight = 0.66;
/** How far down the baseline of a line of exact height stands. */
const exactBaseline = 0.8;

/** Lines of the usual fonts are about a fifth higher than their size. */
function reckonedLine(style: ParagraphStyle | undefined, size: number): LineBeside {
  const { line = 240, lineRule = 'auto' } = style ?? {};
  const natural = size * 1.22;
  if (lineRule === 'exact') return { height: line / 20, baseline: (line / 20) * exactBaseline };
  const height = lineRule === 'auto' ? (natural * line) / 240 : Math.max(natural, line / 20);
  return { height, baseline: size * 0.95 + (lineRule === 'auto' ? 0 : height - natural) };
}

function makeCap(edit: WordEdit, owner: number, look: DropCapLook): void {
  const { position, lines, distance, font } = look;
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
  const isCapital = (item: PlacedItem) => item.end <= letter.length && item.text !== '';
  const written = new Set<LosslessNode>();
  rebuildInline(capital, items.filter(isCapital), edit.nextId, written);
  const rest = items.filter(item => !isCapital(item));
  rebuildInline(node, rest, edit.nextId, written);
  const named = creator(prefix);
  const stored = first(node, 'pPr');
  const properties = stored ? cloneTree(stored) : create(`${prefix}:pPr`);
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
  const model = paragraphModel(document, owner);
  const own = model?.runs.find(run => run.text.trim() !== '')?.font.size ?? 11;
  const { height, baseline } = look.beside ?? reckonedLine(model?.style, own);
  const line = Math.round(height * lines * 20);
  setChild(properties, create(`${prefix}:keepNext`));
  setChild(properties, named('spacing', { after: 0, line, lineRule: 'exact' }));
  setChild(properties, named('textAlignment', { val: 'baseline' }));
  opened(capital).children.unshift(properties);
  // It reaches from the top of the first line's capitals to the last line's foot.
  const size = Math.round((height * (lines - 1)) / capitalHeight + own);
  const lowered = height * (lines - 1) + baseline - height * lines * exactBaseline;
  for (const run of walk(capital, 'r')) {
    const format = ensure(run, `${prefix}:rPr`);
    if (font) setChild(format, named('rFonts', { ascii: font, hAnsi: font, cs: font }));
    setChild(format, named('position', { val: -Math.round(lowered * 2) }));
    setChild(format, named('sz', { val: size * 2 }));
  }
  const holder = edit.holder(owner);
  holder.children.splice(holder.children.indexOf(node), 0, capital);
}
