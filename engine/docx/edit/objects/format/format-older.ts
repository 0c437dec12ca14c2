// The older markup after a change of format: where it stands for a drawing in older programs, and where it is all there is.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { Drawing } from '#docx/edit/objects/find-drawing.ts';
import { olderMembers } from '#docx/edit/objects/groups/members.ts';
import { type FormatSide, writeOlderFormat } from '#docx/edit/objects/older/older-format.ts';
import { type OlderShape, renameOlder } from '#docx/edit/objects/older/older-names.ts';
import { setVmlStyle } from '#docx/edit/objects/vml-style.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { pictureTheme } from '#docx/read/drawings/picture-theme.ts';
import { dividedChange } from '#shapes/format/divided-change.ts';
import type { FormatChange, ObjectFormat } from '#shapes/format/object-format.ts';
import { drawingFormat, olderFormat } from './object-format.ts';

type Key = keyof FormatChange;

/**
 * Which keys of a change make a side be written again. `styleRefs` stands under three of them, so
 * a change of it alone rewrites fill, outline and shadow, but not the text body.
 */
const sides: Readonly<Record<FormatSide, readonly Key[]>> = {
  fill: ['fill', 'styleRefs'],
  outline: ['outline', 'styleRefs'],
  shadow: ['shadow', 'styleRefs'],
  textBody: ['marginLeftPt', 'marginTopPt', 'marginRightPt', 'marginBottomPt', 'verticalAlign'],
};
/** What the older markup has no words for here. */
const form: readonly Key[] = [
  'autoShapeType',
  'geometryPaths',
  'shapeAdjustments',
  'textDirection',
  'prstTxWarp',
];
/**
 * From the key in a change to the attribute of the older shape.
 */
const texts = { altText: 'alt', altTextTitle: 'title' } as const;

/**
 * A key set to `null` counts as named, since clearing something is a change too.
 */
const names = (change: FormatChange, keys: readonly Key[]) => keys.some(key => change[key] !== undefined);

const sidesOf = (change: FormatChange): ReadonlySet<FormatSide> =>
  new Set((Object.keys(sides) as FormatSide[]).filter(side => names(change, sides[side])));

/** Older programs shall see no other object than newer ones: their version follows, or goes where it can't. */
export function settleOlderFormat(drawing: Drawing, change: FormatChange, { document }: WordEdit): void {
  // `vml` is missing when the drawing has no older version, and then nothing has to follow.
  const { vml, around } = drawing;
  if (!vml) return;
  // A new form drops the whole fallback, even if only one member of a group changed. For the
  // members after it the fallback is already gone, hence the check before `remove`.
  if (names(change, form)) {
    // There is one, because `vml` is only found by way of an `AlternateContent` in `around`.
    const alternate = around.findLast(each => hasLocalName(each, 'AlternateContent'))!;
    const fallback = first(alternate, 'Fallback');
    if (fallback) remove(alternate, fallback);
    return;
  }
  // This reads the format that the drawing has after the change, not the change alone. `sidesOf`
  // then limits the writing to the sides that were touched.
  const format = drawingFormat(document, drawing);
  writeOlderFormat(vml, format, pictureTheme(document.package).colors, sidesOf(change));
  writeTexts(vml, change);
}

/**
 * An empty text or `null` removes the attribute; `undefined` leaves it. Hiding works both ways, so
 * `hidden: false` writes `visible` outright.
 */
function writeTexts(shape: LosslessNode, change: FormatChange): void {
  for (const [key, name] of Object.entries(texts)) {
    const text = change[key as keyof typeof texts];
    if (text) setAttribute(shape, name, text);
    else if (text !== undefined) removeAttribute(shape, name);
  }
  if (change.hidden !== undefined) setVmlStyle(shape, { visibility: change.hidden ? 'hidden' : 'visible' });
}

/**
 * The keys that `formatShape` can write in the older markup. A key added to `sides` or `texts` is
 * accepted without further change here.
 */
const known = new Set<string>([...Object.values(sides).flat(), ...Object.keys(texts), 'hidden', 'name']);

/**
 * Formats a shape that is stored in the older markup alone, or one member of such a group; answers `false` for what that
 * can't say.
 */
export function formatOlder(
  older: OlderShape,
  member: number | undefined,
  change: FormatChange,
  edit: WordEdit,
): boolean {
  // A shape without members takes the change whole, a member that is meant takes it alone, and
  // otherwise the group takes the identity and its members the look.
  const members = olderMembers(older.shape);
  const of = (shape: LosslessNode): OlderShape => ({ ...older, shape });
  if (members.length === 0) return formatShape(older, change, edit);
  if (member !== undefined) return formatShape(of(members[member] ?? older.shape), change, edit);
  const { identity, look } = dividedChange(change);
  // Members that show a picture get the look without its fill.
  const { fill: _, ...bare } = look;
  const changeOf = (shape: LosslessNode) => (first(shape, 'imagedata') ? bare : look);
  return (
    formatShape(older, identity, edit) &&
    members.every(shape => formatShape(of(shape), changeOf(shape), edit))
  );
}

function formatShape(older: OlderShape, change: FormatChange, { document }: WordEdit): boolean {
  const { shape } = older;
  // The check runs before anything is written, so a refusal leaves this shape untouched.
  const stated = Object.entries(change).filter(([, value]) => value !== undefined);
  // `null` and `false` ask for something to be absent, which holds already for what this markup
  // can't say. `wordWrap: false` is the exception: it is a real request, not among the known keys,
  // and so gives `false`.
  const isBeyond = ([key, value]: readonly [string, unknown]) =>
    value !== null && (value !== false || key === 'wordWrap') && !known.has(key);
  // An empty change counts as done. The identity part of a group's change may be empty, and
  // `false` would have the group written anew for nothing.
  if (stated.length === 0) return true;
  if (stated.some(isBeyond)) return false;
  const before = olderFormat(document, shape);
  // Outlines are merged field by field, so a new color keeps the other fields of the line. On a
  // line with `none: true`, `paintOver` adds `none: null`, which replaces `true` and is then
  // dropped.
  const outline = change.outline && withoutNulls({ ...before.outline, ...paintOver(change.outline) });
  // The merged outline goes last, or the partial one in `change` would replace it. An outline of
  // `null` isn't merged; it overrides the old one and drops out.
  const after = withoutNulls({ ...before, ...change, ...(outline && { outline }) }) as ObjectFormat;
  writeOlderFormat(shape, after, pictureTheme(document.package).colors, sidesOf(change));
  writeTexts(shape, change);
  // An empty name or `null` leaves the old name in place.
  if (change.name) renameOlder(older, change.name);
  return true;
}

/** A line that gets a color is drawn again. */
const paintOver = (outline: NonNullable<FormatChange['outline']>) =>
  outline.none === undefined && outline.color ? { ...outline, none: null } : outline;

/**
 * Looks at the top level only, and keeps 0, `false` and empty texts.
 */
const withoutNulls = (record: object) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== null && value !== undefined));
