// Paragraph properties (`w:pPr`) applied to those that a paragraph inherits.
import { attr, attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { DrawnBorder, ParagraphBorders, WordBorder } from '#docx/model/borders.ts';
import type { ParagraphStyle, TabStop } from '#docx/model/paragraph.ts';
import { isOff, isOn, lengthIn, twips, valOf } from '#docx/read/markup.ts';
import { shadingColor, shadingPattern } from '#docx/read/runs/shading.ts';
import { borderNode } from '#docx/read/tables/borders.ts';
import { themedShading } from './run-properties.ts';
import type { WordTheme } from './theme.ts';

/**
 * A style while it is being put together: the setters write into it, and it leaves
 * `applyParagraphProperties` as a read-only `ParagraphStyle` again.
 */
type Draft = { -readonly [key in keyof ParagraphStyle]: ParagraphStyle[key] };

/** What a paragraph has where nothing says otherwise. */
export const plainParagraph: ParagraphStyle = Object.freeze({
  left: 0,
  right: 0,
  firstLine: 0,
  before: 0,
  after: 0,
  line: 240,
  lineRule: 'auto',
  align: 'left',
  tabs: Object.freeze([]),
});

/** Web pages' automatic space around paragraphs. */
const AUTOMATIC_SPACING = 14;

/** The properties with a paragraph's or style's own over them. Frames and drop caps are read with the paragraph. */
export function applyParagraphProperties(
  base: ParagraphStyle,
  props: XmlNode | undefined,
  theme: WordTheme,
): ParagraphStyle {
  // With nothing to apply, the very same object comes back and no copy is made.
  if (props === undefined || props.children.length === 0) return base;
  // The base is shared and may be the frozen `plainParagraph`, so changes go into a copy. It is a
  // shallow one: tabs and borders are still the base's, and setters have to replace them, not
  // change them.
  const draft: Draft = { ...base };
  for (const node of props.children) {
    // Element names come from the file, so only own keys count; one called `constructor` would
    // otherwise find a built-in member. Elements in neither table are passed over.
    if (Object.hasOwn(SETTERS, node.name)) SETTERS[node.name]!(draft, node, theme);
    else if (Object.hasOwn(SWITCHES, node.name)) {
      const on = isOn(node);
      const field = SWITCHES[node.name]!;
      // Off is written where it says something: over a base that has the field, or where silence
      // means on. `keepNext` off over a plain paragraph stays absent, while `widowControl` off
      // becomes false.
      if (on || base[field] !== undefined || ON_BY_DEFAULT.has(field)) (draft[field] as boolean) = on;
    }
  }
  return draft;
}

/**
 * Names of the fields that hold booleans, so that `SWITCHES` can't point at a number or a list.
 */
type Flag = {
  [key in keyof ParagraphStyle]-?: NonNullable<ParagraphStyle[key]> extends boolean ? key : never;
}[keyof ParagraphStyle];

const SWITCHES: Readonly<Record<string, Flag>> = {
  contextualSpacing: 'contextualSpacing',
  keepNext: 'keepNext',
  keepLines: 'keepLines',
  widowControl: 'widowControl',
  pageBreakBefore: 'pageBreakBefore',
  suppressAutoHyphens: 'suppressAutoHyphens',
  suppressLineNumbers: 'suppressLineNumbers',
  bidi: 'bidi',
  snapToGrid: 'snapToGrid',
  overflowPunct: 'overflowPunctuation',
  autoSpaceDE: 'autoSpaceLatin',
  autoSpaceDN: 'autoSpaceDigits',
  kinsoku: 'kinsoku',
  wordWrap: 'wordWrap',
  mirrorIndents: 'mirrorIndents',
};

/**
 * A missing field means on for these, so an off has to be recorded even when the base says
 * nothing.
 */
const ON_BY_DEFAULT: ReadonlySet<Flag> = new Set([
  'widowControl',
  'snapToGrid',
  'overflowPunctuation',
  'autoSpaceLatin',
  'autoSpaceDigits',
  'kinsoku',
]);

const SETTERS: Readonly<Record<string, (draft: Draft, node: XmlNode, theme: WordTheme) => void>> = {
  ind: setIndents,
  spacing: setSpacing,
  jc: setAlignment,
  tabs: (draft, node) => void (draft.tabs = mergedTabs(draft.tabs, node)),
  pBdr: (draft, node) => void (draft.borders = paragraphBorders(draft.borders, node)),
  // Both fields are set from the same element, so that neither stays behind from the base when the
  // other changes.
  shd: (draft, node, theme) => {
    const themed = themedShading(node, theme);
    draft.shading = shadingColor(themed);
    draft.shadingPattern = shadingPattern(themed);
  },
  outlineLvl: (draft, node) => {
    const level = numberAttr(node, 'val');
    // Heading levels count from 0 here. Another value, such as 9 for body text, or a missing one
    // ends an inherited level.
    draft.outlineLevel = level !== undefined && level >= 0 && level <= 8 ? level : undefined;
  },
  textAlignment: (draft, node) => void (draft.textAlignment = attrIfAny(node, 'val')),
};

function setIndents(draft: Draft, node: XmlNode): void {
  // `start` and `end` win over `left` and `right`; a side that isn't given keeps the inherited
  // indent.
  draft.left = twips(node, 'start') ?? twips(node, 'left') ?? draft.left;
  draft.right = twips(node, 'end') ?? twips(node, 'right') ?? draft.right;
  const hanging = twips(node, 'hanging');
  const firstLine = twips(node, 'firstLine');
  // A hanging indent is a negative first line and wins over `firstLine`: 360 twentieths give -18
  // points. A `hanging` of 0 without `firstLine` sets 0 and so ends an inherited indent; with
  // neither attribute the inherited one stays.
  if (hanging !== undefined && hanging !== 0) draft.firstLine = -hanging;
  else draft.firstLine = firstLine ?? (hanging === undefined ? draft.firstLine : 0);
  // Nearly all files say as a length, too, how much that is.
  const characters = numberAttr(node, 'firstLineChars', 0) - numberAttr(node, 'hangingChars', 0);
  // A length ends an indent in characters, even if this element gives characters as well. Without
  // a length, hundredths become characters: `firstLineChars` 200 gives 2, `hangingChars` 150 gives
  // -1.5.
  if (hanging !== undefined || firstLine !== undefined) draft.firstLineCharacters = undefined;
  else if (characters !== 0) draft.firstLineCharacters = characters / 100;
}

/** What a line comes to in spaces that are counted in lines. */
const USUAL_LINE = 12;

function setSpacing(draft: Draft, node: XmlNode): void {
  // Settles one side. The automatic space goes in last and so wins over a size given beside it.
  const side = (name: 'before' | 'after', flag: 'beforeAuto' | 'afterAuto') => {
    const automatic = attrIfAny(node, `${name}Autospacing`);
    const lines = numberAttr(node, `${name}Lines`);
    // Nearly all files say in points, too, how much that is.
    const points = twips(node, name);
    // Points win over lines. `beforeLines` 50 alone gives 0.5 × 12 = 6 points; a line count of 0
    // counts as not given.
    const own = points ?? (lines ? (lines / 100) * USUAL_LINE : undefined);
    // The count of lines is remembered when the points were worked out from it; points from the
    // file clear an inherited count.
    if (own !== undefined) draft[`${name}Lines`] = points === undefined ? lines! / 100 : undefined;
    // A space that is given further down ends the automatic one of a style.
    if (automatic !== undefined) draft[flag] = !isOff(automatic);
    else if (own !== undefined) draft[flag] = undefined;
    draft[name] = own ?? draft[name];
    // The flag may also come from the base: unless this element ended it above, the automatic
    // space is set again.
    if (draft[flag]) draft[name] = AUTOMATIC_SPACING;
  };
  side('before', 'beforeAuto');
  side('after', 'afterAuto');
  const rule = attrIfAny(node, 'lineRule');
  const line = attrIfAny(node, 'line');
  // A `line` without a known rule goes back to `auto`, so that an inherited `exact` doesn't govern
  // the new number. A rule without a line keeps the inherited number.
  if (rule === 'exact' || rule === 'atLeast' || rule === 'auto') draft.lineRule = rule;
  else if (line !== undefined) draft.lineRule = 'auto';
  const points = lengthIn(line, 20);
  // Held in the file's units, not points: 240 becomes 12 points and then 240 again, which under
  // `auto` is one line. 0 is ignored, and -360 becomes 360.
  if (points !== undefined && points !== 0) draft.line = Math.abs(points * 20);
  // A negative line is Word's older spelling of an exact one.
  if (points !== undefined && points < 0) draft.lineRule = 'exact';
}

const JUSTIFIED = new Set([
  'both',
  'distribute',
  'thaiDistribute',
  'lowKashida',
  'mediumKashida',
  'highKashida',
]);

function setAlignment(draft: Draft, node: XmlNode): void {
  const value = attr(node, 'val');
  const justified = JUSTIFIED.has(value);
  // This and the next field are written on each call, so `center` over a justified base ends the
  // justification.
  draft.justify = justified || undefined;
  draft.justification = justified ? value : undefined;
  // `start` and `end` stay as named. Justified text, unknown values and a missing one get `left`.
  if (value === 'center' || value === 'start' || value === 'end') draft.align = value;
  else draft.align = value === 'right' ? 'right' : 'left';
}

const LEADERS: ReadonlySet<string> = new Set(['dot', 'hyphen', 'underscore', 'heavy', 'middleDot']);
/**
 * Unlike in `setAlignment`, `start` and `end` become left and right here. A kind that isn't listed
 * makes a left stop.
 */
const ALIGNMENTS: Readonly<Record<string, TabStop['alignment']>> = {
  left: 'left',
  start: 'left',
  center: 'center',
  right: 'right',
  end: 'right',
  decimal: 'decimal',
  bar: 'bar',
  num: 'num',
};

/** The inherited stops with a `tabs` element's own put in, and the cleared ones gone. */
function mergedTabs(inherited: readonly TabStop[], node: XmlNode): readonly TabStop[] {
  // Keyed by whole twentieths of a point, so that fractions of points can't keep equal positions
  // apart: a stop at 36 points has the key 720, and a `clear` at 720 removes it.
  const stops = new Map(inherited.map(stop => [Math.round(stop.position * 20), stop]));
  for (const tab of children(node, 'tab')) {
    const position = twips(tab, 'pos');
    if (position === undefined) continue;
    const at = Math.round(position * 20);
    const kind = attr(tab, 'val', 'left');
    if (kind === 'clear') {
      stops.delete(at);
      continue;
    }
    const leader = attr(tab, 'leader');
    // Replaces an inherited stop at the same place as a whole: without a leader of its own, the
    // new stop has none.
    stops.set(at, {
      position,
      alignment: ALIGNMENTS[kind] ?? 'left',
      ...(LEADERS.has(leader) && { leader: leader as TabStop['leader'] & string }),
    });
  }
  // The map lists new stops behind the inherited ones, so they have to be put in order of
  // position.
  return [...stops.values()].sort((a, b) => a.position - b.position);
}

const SIDES = ['top', 'left', 'bottom', 'right', 'between', 'bar'] as const;

function paragraphBorders(inherited: ParagraphBorders | undefined, node: XmlNode): ParagraphBorders {
  const borders: { -readonly [side in keyof ParagraphBorders]: WordBorder } = { ...inherited };
  for (const side of SIDES) {
    const border = spacedBorder(child(node, side));
    // A `none` border is stored too, as it has to cover an inherited one. A side that isn't named
    // keeps the base's.
    if (border !== undefined) borders[side] = border;
  }
  return borders;
}

/** A border of a paragraph or page, with its distance from what it frames. */
export function spacedBorder(node: XmlNode | undefined): WordBorder | undefined {
  const border = borderNode(node);
  // Undefined means that nothing was said and `none` that there is to be no line; callers rely on
  // the difference.
  if (!border || border.kind === 'none') return border;
  const drawn: DrawnBorder = { ...border, space: numberAttr(node, 'space', 0) };
  return switchAttr(node, 'shadow') ? { ...drawn, shadow: true } : drawn;
}

function switchAttr(node: XmlNode | undefined, name: string): boolean {
  const value = attrIfAny(node, name);
  return value !== undefined && !isOff(value);
}

/**
 * An empty style name counts as none.
 */
export const styleIdOf = (props: XmlNode | undefined): string | undefined =>
  valOf(props, 'pStyle') || undefined;
