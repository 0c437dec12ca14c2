// What becomes of a placeholder that was copied: it fills a free place of its kind, or goes on as a shape of its own that
// looks as it did.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { CharacterLook, ParagraphLook, SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { isSameValue } from '#drawing/write/characters.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart, editShape, idOf, placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { type ShapeUpdate, updateShape } from '#pptx/edit/shapes/update-shape.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { familyOf, fillSlot } from '#pptx/edit/slides/change-layout.ts';
import { isEmptyPlaceholder, newSlidePlaceholders } from '#pptx/edit/slides/new-slide.ts';
import { writeShapeText } from '#pptx/edit/text/write-shape-text.ts';
import { mediaPartOf } from '#pptx/reading/pictures/picture-store.ts';

/** `source` is the copied shape as it was seen; `isElsewhere`: the copy stands on another slide. */
export function settlePlaceholder(
  scope: EditScope,
  slide: string,
  id: string,
  source: SlideShape,
  { isElsewhere, samePresentation }: { readonly isElsewhere: boolean; readonly samePresentation: boolean },
): void {
  let isSettled = false;
  editPart(scope, slide, root => {
    if (localName(root) !== 'sld') isSettled = true;
    else if (isElsewhere) isSettled = takeFreeSlot(scope, slide, root, id);
  });
  if (isSettled) return;
  editShape(scope, slide, id, shape => removePlaceholder(shape));
  keepLook(scope, slide, id, source, samePresentation);
}

const typeOf = (ph: LosslessNode | undefined) => attribute(ph, 'type') ?? 'obj';
const onRequest = new Set(['dt', 'ftr', 'sldNum']);

/** Whether the copy could take a place that nothing fills yet; an empty placeholder there makes room. */
function takeFreeSlot(scope: EditScope, slide: string, root: LosslessNode, id: string): boolean {
  const tree = first(first(root, 'cSld'), 'spTree');
  const copy = tree && elements(tree).find(each => placeholderOf(each) && idOf(each) === id);
  const layout = linkedPart(scope.parts, slide, 'slideLayout');
  if (!tree || !copy || !layout) return false;
  const ph = placeholderOf(copy)!;
  const others = elements(tree).filter(each => each !== copy && isShape(each) && placeholderOf(each));
  if (onRequest.has(typeOf(ph))) return others.every(each => typeOf(placeholderOf(each)) !== typeOf(ph));
  const holderOf = (slot: LosslessNode) =>
    others.find(each => {
      const other = placeholderOf(each);
      const isTitle = familyOf(typeOf(slot)) === 'title' && familyOf(typeOf(other)) === 'title';
      return isTitle || (attribute(other, 'idx') ?? '0') === (attribute(slot, 'idx') ?? '0');
    });
  const free = newSlidePlaceholders(scope.text(layout)).filter(({ type, ph: slot }) => {
    const holder = holderOf(slot);
    return familyOf(type) === familyOf(typeOf(ph)) && (!holder || isEmptyPlaceholder(holder));
  });
  const slot = free.find(each => attribute(each.ph, 'idx') === attribute(ph, 'idx')) ?? free[0];
  if (!slot) return false;
  const emptied = holderOf(slot.ph);
  tree.children = tree.children.filter(each => each !== emptied);
  fillSlot(ph, slot.ph);
  removeAttribute(ph, 'hasCustomPrompt');
  return true;
}

const isShape = (node: LosslessNode) => ['sp', 'pic', 'graphicFrame'].includes(localName(node));

function removePlaceholder(shape: LosslessNode): void {
  for (const properties of walk(shape, 'nvPr')) removeChildren(properties, 'ph');
  for (const locks of walk(shape, 'spLocks')) removeAttribute(locks, 'noGrp');
  const [own] = localName(shape) === 'sp' ? walk(shape, 'cNvSpPr') : [];
  if (own) setAttribute(own, 'txBox', '1');
}

/** What lines and pictures may have had from their theme. */
const drawn = [
  'outline',
  'shadow',
  'innerShadow',
  'glow',
  'reflection',
  'softEdgeRadiusPt',
] as const satisfies readonly (keyof SlideShape & keyof ShapeUpdate)[];

/** What a placeholder may have had from its layout. */
const inherited = [
  ...drawn,
  'fill',
  'verticalAlign',
  'anchorCtr',
  'marginLeftPt',
  'marginTopPt',
  'marginRightPt',
  'marginBottomPt',
  'autoSize',
  'autoFitFontScale',
  'autoFitLineSpacingReduction',
  'wordWrap',
  'textDirection',
  'textColumnCount',
] as const satisfies readonly (keyof SlideShape & keyof ShapeUpdate)[];

const unturned: Partial<Record<keyof ShapeUpdate, unknown>> = { rotation: 0, flipH: false, flipV: false };
const turns = ['rotation', 'flipH', 'flipV'] as const;

/**
 * Has a copy look like another shape where it would look different. Pictures of another presentation have the names of
 * others here: the copy keeps those that came with it.
 */
export function keepLook(
  scope: EditScope,
  slide: string,
  id: string,
  source: SlideShape,
  samePresentation: boolean,
): void {
  const text = scope.text(slide);
  const now = readShapeView(scope.parts, slide, text, shapeWithId(text, id));
  const box = boxOfView(source);
  const { x: left, y: top, cx: width, cy: height } = box;
  const isThere = (value: unknown) => {
    const picture = (value as { imageData?: string } | undefined)?.imageData;
    const part = picture && mediaPartOf(picture);
    return !part || (samePresentation && scope.parts.has(part));
  };
  const isText = source.elementTag === 'p:sp';
  const changed = [...turns, ...(isText ? inherited : drawn)]
    .filter(key => !isSameValue(now[key], source[key]) && isThere(source[key]))
    .map(key => [key, source[key] ?? unturned[key] ?? null]);
  // Connectors would take new ways to a shape that is placed anew.
  const isPlaced = width + height > 0 && !isSameValue(boxOfView(now), box);
  const change = { ...Object.fromEntries(changed), ...(isPlaced && { left, top, width, height }) };
  if (Object.keys(change).length > 0) updateShape(scope, slide, id, change as ShapeUpdate, 'emu');
  if (!isText || !source.textLines || now.textLines?.length !== source.textLines.length) return;
  writeShapeText(scope, slide, id, linesLike(now.textLines, source.textLines));
  if (!source.textLines.some((line, at) => hasBullet(line) && !hasBullet(now.textLines![at]!))) return;
  // Only a bullet that is there shows what its level says of it.
  const next = scope.text(slide);
  const { textLines = [] } = readShapeView(scope.parts, slide, next, shapeWithId(next, id));
  writeShapeText(scope, slide, id, linesLike(textLines, source.textLines));
}

const hasBullet = (line: SlideTextLine) =>
  (line.bulletChar ?? line.bulletNumberingFormat ?? line.bulletImageRId) !== undefined;

/** The lines with the look of others, but for what names parts: there the copy knows its own. */
function linesLike(lines: readonly SlideTextLine[], looks: readonly SlideTextLine[]): SlideTextLine[] {
  return lines.map((line, index) => {
    const like = looks[index]!;
    const { bulletImageRId, bulletImageData, bulletImageContentType } = line;
    const isCutAlike = line.runs.length === like.runs.length;
    let start = 0;
    const runs = like.runs.map((look, at) => {
      const run = isCutAlike ? line.runs[at]! : runAt(line, start);
      start += look.text.length;
      return ownLinks(look, run);
    });
    return {
      ...ownLinks(like, line),
      bulletImageRId,
      bulletImageData,
      bulletImageContentType,
      runs,
    } as SlideTextLine;
  });
}

/** The run that holds a character, or the last one. */
function runAt({ runs }: SlideTextLine, offset: number): SlideTextRun {
  let end = 0;
  return runs.find(run => (end += run.text.length) > offset) ?? runs.at(-1) ?? { text: '' };
}

/** What the deck says of text boxes would else come to text that had none of it. */
const plain = {
  bold: false,
  italic: false,
  underline: false,
  strikethrough: false,
  allCaps: false,
  letterSpacing: 0,
  kerningMinPt: 0,
  baseline: 0,
  align: 'left',
  rtl: false,
  marginLeftPt: 0,
  marginRightPt: 0,
  indentPt: 0,
} as const satisfies CharacterLook & ParagraphLook;

/** Spacing is told in points or in parts of a line. */
const plainSpacing = [
  ['spaceBeforePt', 'spaceBeforePct', { spaceBeforePt: 0 }],
  ['spaceAfterPt', 'spaceAfterPct', { spaceAfterPt: 0 }],
  ['lineSpacingPt', 'lineSpacingPct', { lineSpacingPct: 100 }],
] as const;

function ownPlainness(look: CharacterLook & ParagraphLook, own: CharacterLook & ParagraphLook): object {
  const isOnlyOwn = (key: keyof (CharacterLook & ParagraphLook)) =>
    own[key] !== undefined && look[key] === undefined;
  const spacings = plainSpacing.filter(
    ([points, part]) =>
      (isOnlyOwn(points) || isOnlyOwn(part)) && look[points] === undefined && look[part] === undefined,
  );
  return Object.assign(
    Object.fromEntries(Object.entries(plain).filter(([key]) => isOnlyOwn(key as keyof typeof plain))),
    ...spacings.map(([, , value]) => value),
  );
}

function ownLinks<Look extends CharacterLook>(look: Look, own: Look): Look {
  const links = own as { readonly hyperlink?: unknown; readonly hoverHyperlink?: unknown };
  const { hyperlink, hoverHyperlink } = links;
  return {
    ...look,
    ...ownPlainness(look, own),
    textPictureFill: own.textPictureFill,
    hyperlink,
    hoverHyperlink,
  };
}
