// How paragraphs are set, value by value: how each is written into paragraph properties, and what changed.

import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { ParagraphLook, TextAlign } from '#drawing/model/text.ts';
import { isSameValue } from '#drawing/write/characters.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import { blipElement } from '#drawing/write/fill.ts';
import type { TextPart } from '#pptx/edit/text/runs/run-values.ts';
import { emuPerPoint } from '#types/units.ts';

/** A paragraph's look with its outline level. */
export interface ParagraphStyleLook extends ParagraphLook {
  /**
   * Absent counts as 0, the outermost level; the writer below never stores more than 8.
   */
  readonly level?: number;
}

/**
 * A group of keys that must be written together. The writer runs once if one of its keys differs
 * and gets the whole new look, so it has to deal with all its keys, including those that are now
 * missing.
 */
interface ParagraphValue {
  readonly keys: readonly (keyof ParagraphStyleLook)[];
  readonly write: (properties: LosslessNode, look: ParagraphStyleLook, part: TextPart) => void;
}

const alignments: Readonly<Record<TextAlign, string>> = {
  left: 'l',
  center: 'ctr',
  right: 'r',
  justify: 'just',
  justifyLow: 'justLow',
  distribute: 'dist',
  thaiDistribute: 'thaiDist',
};

/**
 * EMU attributes hold whole numbers, so fractions are rounded away: 22.5 points, at 12,700 EMU
 * each, become "285750".
 */
const emuOf = (points: number) => String(Math.round(points * emuPerPoint));
const flag = (on: boolean) => (on ? '1' : '0');

/**
 * Ties one key to one attribute. A missing value takes the attribute away, so that the paragraph
 * inherits again, whereas false is a value of its own: through `flag` it is stored as "0" and can
 * overrule a level that says "1".
 */
function attributeValue<Key extends keyof ParagraphStyleLook>(
  key: Key,
  name: string,
  written: (value: NonNullable<ParagraphStyleLook[Key]>) => string,
): ParagraphValue {
  return {
    keys: [key],
    write(properties, look) {
      const value = look[key];
      if (value === undefined || value === null) removeAttribute(properties, name);
      else setAttribute(properties, name, written(value as NonNullable<ParagraphStyleLook[Key]>));
    },
  };
}

/**
 * Line and paragraph spacing come in points or in percent, and the element holds just one of them.
 * Both keys share an entry because a change from one unit to the other has to replace the same
 * element; where a look has both, points win. Without either, the element goes, and `slice` cuts
 * the prefix since removal takes local names: "a:lnSpc" becomes "lnSpc".
 */
function spacing(
  name: string,
  points: 'lineSpacingPt' | 'spaceBeforePt' | 'spaceAfterPt',
  percent: 'lineSpacingPct' | 'spaceBeforePct' | 'spaceAfterPct',
): ParagraphValue {
  return {
    keys: [points, percent],
    write(properties, look) {
      const [inPoints, inPercent] = [look[points], look[percent]];
      if (inPoints !== undefined) {
        // Counted in hundredths of a point: 12 points are stored as 1200.
        const value = create('a:spcPts', { val: Math.round(inPoints * 100) });
        setChild(properties, create(name, {}, [value]));
      } else if (inPercent !== undefined) {
        // Counted in thousandths of a percent: 90 percent is stored as 90000.
        const value = create('a:spcPct', { val: Math.round(inPercent * 1000) });
        setChild(properties, create(name, {}, [value]));
      } else removeChildren(properties, name.slice('a:'.length));
    },
  };
}

/**
 * Both functions at the end of the module go by this table. A key that no entry lists neither
 * causes a write nor counts as a difference; `bulletImageContentType`, for one, is merely read
 * along with the picture's data.
 */
const values: readonly ParagraphValue[] = [
  attributeValue('marginLeftPt', 'marL', emuOf),
  attributeValue('marginRightPt', 'marR', emuOf),
  {
    keys: ['level'],
    // Level 0 is what a paragraph has without the attribute, so it is removed rather than written.
    // Higher ones are rounded and end at 8: a level of 12 is stored as "8".
    write(properties, { level = 0 }) {
      if (level > 0) setAttribute(properties, 'lvl', String(Math.min(8, Math.round(level))));
      else removeAttribute(properties, 'lvl');
    },
  },
  attributeValue('indentPt', 'indent', emuOf),
  attributeValue('align', 'algn', align => alignments[align] ?? 'l'),
  attributeValue('defaultTabSizePt', 'defTabSz', emuOf),
  attributeValue('rtl', 'rtl', flag),
  attributeValue('eastAsianLineBreak', 'eaLnBrk', flag),
  attributeValue('fontAlign', 'fontAlgn', String),
  attributeValue('latinLineBreak', 'latinLnBrk', flag),
  attributeValue('hangingPunctuation', 'hangingPunct', flag),
  spacing('a:lnSpc', 'lineSpacingPt', 'lineSpacingPct'),
  spacing('a:spcBef', 'spaceBeforePt', 'spaceBeforePct'),
  spacing('a:spcAft', 'spaceAfterPt', 'spaceAfterPct'),
  {
    keys: ['bulletColor'],
    write(properties, look, part) {
      const { bulletColor } = look;
      if (bulletColor) {
        setChild(properties, create('a:buClr', {}, [makeColorElement(part.color(bulletColor))]));
      } else likeText(properties, look, 'buClr');
    },
  },
  {
    keys: ['bulletSizePt', 'bulletSizePct'],
    // Points win over percent here as well, in the same units as spacing: 18 points give 1800, and
    // 75 percent gives 75000.
    write(properties, look) {
      const { bulletSizePt, bulletSizePct } = look;
      if (bulletSizePt !== undefined)
        setChild(properties, create('a:buSzPts', { val: Math.round(bulletSizePt * 100) }));
      else if (bulletSizePct !== undefined)
        setChild(properties, create('a:buSzPct', { val: Math.round(bulletSizePct * 1000) }));
      else likeText(properties, look, 'buSzPct');
    },
  },
  {
    keys: [
      'bulletFont',
      'bulletChar',
      'bulletNumberingFormat',
      'bulletNumberingStartAt',
      'bulletImageRId',
      'bulletImageData',
    ],
    write: writeBullet,
  },
  {
    keys: ['tabStops'],
    // An empty array isn't the same as none: it writes an empty `tabLst`, while undefined takes
    // the element out.
    write(properties, { tabStops }) {
      if (tabStops === undefined) return removeChildren(properties, 'tabLst');
      const stops = tabStops.map(({ positionPt, align }) =>
        create('a:tab', { pos: emuOf(positionPt), algn: align }),
      );
      setChild(properties, create('a:tabLst', {}, stops));
    },
  },
];

/** A bullet that goes with its text says so: its level may say otherwise. */
function likeText(properties: LosslessNode, look: ParagraphStyleLook, name: 'buClr' | 'buSzPct'): void {
  // Leaving colour or size out would let the level's own setting through, so an item with a bullet
  // gets an element that says "as the text". Without a bullet there is nothing to overrule, and
  // the element is just removed.
  const { bulletChar, bulletNumberingFormat, bulletImageRId, bulletImageData } = look;
  if (bulletChar ?? bulletNumberingFormat ?? bulletImageRId ?? bulletImageData)
    setChild(properties, create(name === 'buClr' ? 'a:buClrTx' : 'a:buSzTx'));
  else removeChildren(properties, name);
}

/** A paragraph that shows no bullet says so: its level may have one. */
function writeBullet(properties: LosslessNode, look: ParagraphStyleLook, part: TextPart): void {
  // What shows is chosen in a fixed order: a picture, then a number, then a character, and
  // `buNone` if there is none of them. A look that carries several is therefore written as the
  // first that applies.
  const { bulletChar, bulletFont, bulletNumberingFormat: scheme, bulletNumberingStartAt: startAt } = look;
  // Characters fall back to Arial, numbers and pictures to the theme's heading font.
  const font = bulletFont ?? (bulletChar === undefined ? '+mj-lt' : 'Arial');
  const picture = bulletPicture(look, part);
  if (scheme || bulletChar || picture) setChild(properties, create('a:buFont', { typeface: font }));
  else removeChildren(properties, 'buFont');
  if (picture !== undefined) {
    setChild(properties, create('a:buBlip', {}, [picture]));
  } else if (scheme && scheme !== 'bullet') {
    // The scheme "bullet" names no numbering, so it doesn't get here but goes on to the character.
    // A start of 1 is the default and is left out; a start of 3 is written as "3".
    const number = create('a:buAutoNum', { type: scheme });
    if (startAt !== undefined && startAt !== 1) setAttribute(number, 'startAt', String(Math.round(startAt)));
    setChild(properties, number);
  } else if (bulletChar) setChild(properties, create('a:buChar', { char: bulletChar }));
  else setChild(properties, create('a:buNone'));
}

/**
 * Finds the picture by its relationship or stores it anew. With image data and a part that can
 * take pictures, the data wins, because a relationship id only means something within its own
 * part. The known id serves if there is no data, if the part takes no pictures, or if storing
 * gives no id back.
 */
function bulletPicture(look: ParagraphStyleLook, part: TextPart): LosslessNode | undefined {
  const { bulletImageData: imageData, bulletImageContentType: imageContentType, bulletImageRId: id } = look;
  const known = id === undefined ? undefined : blipElement(id);
  // The relationship may be that of another slide.
  if (!imageData || !part.picture) return known;
  const stored = part.picture({ type: 'picture', imageData, ...(imageContentType && { imageContentType }) });
  const { relationshipId, svgRelationshipId } = stored;
  return relationshipId || svgRelationshipId ? blipElement(relationshipId, svgRelationshipId) : known;
}

/** Writes into paragraph properties everything in which two looks differ. */
export function patchParagraphProperties(
  properties: LosslessNode,
  before: ParagraphStyleLook,
  after: ParagraphStyleLook,
  part: TextPart,
): void {
  // Expects `before` to describe what the properties hold now: a value that is equal in both looks
  // isn't written, even if the element lacks it.
  const isSame = (key: keyof ParagraphStyleLook) => {
    // A picture that the file holds counts by its relationship.
    const isStored = key === 'bulletImageData' && after.bulletImageRId !== undefined;
    // Data that appears beside an unchanged relationship id thus causes no write; a changed id
    // still does, as it is a key of its own.
    return isStored || isSameValue(before[key], after[key]);
  };
  for (const { keys, write } of values) if (!keys.every(isSame)) write(properties, after, part);
}

/** Whether two looks are written alike. */
export function isSameParagraphLook(one: ParagraphStyleLook, other: ParagraphStyleLook): boolean {
  // Stricter than the patch above: picture data is compared even where a relationship id is
  // present, so two looks can differ here although patching would write nothing.
  return values.every(({ keys }) => keys.every(key => isSameValue(one[key], other[key])));
}
