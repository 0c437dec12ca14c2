// How paragraphs and letters of a web page or of rich text are set, as changes of the document's own.
import {
  type EdgeLine,
  exactLines,
  indents,
  lineSpacing,
  type ParagraphChange,
  paragraphBorders,
  paragraphProperty,
  paragraphSwitch,
  spacing,
  tabStops,
} from '#docx/edit/format/paragraph-changes.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import {
  allOf,
  bold,
  fontFamily,
  fontSize,
  italic,
  letterSpacing,
  runProperty,
  runSwitch,
  textColor,
  underline,
  verticalAlign,
} from '#docx/edit/format/run-changes.ts';
import type { WebLook, WebRun, WebSetting } from '#docx/model/web-content.ts';

/** What the paragraph says beside its style. */
export function settingChanges(
  setting: WebSetting = {},
  isInList = false,
  style: WebSetting = {},
): readonly ParagraphChange[] {
  const { isOnNewPage, tabs, lines, background } = setting;
  // The line spacing is a pair, so it is compared by its contents; two equal arrays would still
  // differ by `!==`.
  const isLineOwn = JSON.stringify(setting.line) !== JSON.stringify(style.line);
  // Where the style has a line spacing and the paragraph none, single spacing takes the style's
  // back. Where both agree, `size` stays undefined and no change is made.
  const [size, unit] = (isLineOwn && (setting.line ?? ([1, 'lines'] as const))) || [];
  // Keeps only what differs from the style, with 0 for what the paragraph leaves out. A style with
  // `left` 36 and a paragraph without `left` give `left: 0`, as the indent of the style would show
  // otherwise.
  const own = <Key extends 'left' | 'right' | 'firstLine' | 'before' | 'after'>(...keys: readonly Key[]) =>
    Object.fromEntries(
      keys.filter(key => setting[key] !== style[key]).map(key => [key, setting[key] ?? 0]),
    ) as { readonly [key in Key]?: number };
  const stands = own('left', 'right', 'firstLine');
  const room = own('before', 'after');
  // In a list the indents are left out, even where they differ from the style; the other changes
  // still apply.
  return [
    ...(isOnNewPage ? [paragraphSwitch('pageBreakBefore', true)] : []),
    ...(lines ? [paragraphBorders(edgesOf(lines))] : []),
    ...(background ? [paragraphProperty('shd', filled(background))] : []),
    ...(tabs ? [tabStops(tabs, [])] : []),
    ...(Object.keys(room).length > 0 ? [spacing(room)] : []),
    ...(size ? [unit === 'lines' ? lineSpacing(size) : exactLines(size, unit === 'points')] : []),
    ...(!isInList && Object.keys(stands).length > 0 ? [indents(stands)] : []),
  ];
}

/**
 * Widths come in eighths and leave as whole units: `sz` 4 becomes a width of 0.5.
 */
const edgesOf = (
  lines: NonNullable<WebSetting['lines']>,
): { readonly [side in keyof typeof lines]: EdgeLine } =>
  Object.fromEntries(
    Object.entries(lines).map(([side, { style, sz, color }]) => [side, { style, width: sz / 8, color }]),
  );

/**
 * Expects a color with one leading sign, which is cut off: `#ffcc00` becomes `FFCC00`.
 */
export const filled = (color: string) => ({
  val: 'clear',
  color: 'auto',
  fill: color.slice(1).toUpperCase(),
});

/** The font, size and color that all of a text has; that of links is their own. */
export function sharedLook(runs: readonly WebRun[]): WebLook {
  // Pictures have no say in the look of the text. A link counts with an undefined color, so a
  // single link among the runs keeps any color from being shared, while family and size still can
  // be.
  const [first, ...others] = runs
    .filter(({ picture }) => !picture)
    .map(({ look = {}, link }) => ({ ...look, color: link ? undefined : look.color }));
  // Without any text `first` is undefined and the result is empty; a single run shares all that it
  // sets of these three.
  const shared = (['family', 'size', 'color'] as const).filter(
    key => first?.[key] !== undefined && others.every(look => look[key] === first[key]),
  );
  return Object.fromEntries(shared.map(key => [key, first![key]]));
}

/**
 * A switch that is left out would be inherited from the style, so it has to be written with the
 * value 0.
 */
const off = { val: 0 };
/** What takes back from text what its style would give it. */
const DENIALS: { readonly [key in keyof WebLook]?: RunChange } = {
  bold: allOf(runProperty('b', off), runProperty('bCs', off)),
  italic: allOf(runProperty('i', off), runProperty('iCs', off)),
  strike: runProperty('strike', off),
  smallCaps: runProperty('smallCaps', off),
  capitals: runProperty('caps', off),
  underline: underline('none'),
  color: textColor('auto'),
};

/** What the letters say beside the style of their paragraph. */
export function letterChanges(look: WebLook, style: WebLook = {}): readonly RunChange[] {
  // Takes the keys of both looks, or what only the style sets would never be compared and denied.
  const keys = Object.keys({ ...style, ...look }) as (keyof WebLook)[];
  const own: WebLook = Object.fromEntries(
    keys.filter(key => look[key] !== style[key]).map(key => [key, look[key]]),
  );
  const { background, raised, family, size, color, spacing } = own;
  // Denials cover what the style sets and the text doesn't: under a bold style, plain text gets
  // `b` and `bCs` with 0, and bold text gets nothing. Looks without a denial, such as `raised` or
  // `spacing`, yield no change here, which is why `WebStyles` keeps those out of the styles that
  // it makes.
  return [
    ...keys.filter(key => style[key] && !look[key]).flatMap(key => DENIALS[key] ?? []),
    ...(family ? [fontFamily(family)] : []),
    ...(own.bold ? [bold(true)] : []),
    ...(own.italic ? [italic(true)] : []),
    ...(own.strike ? [runSwitch('strike', true)] : []),
    ...(own.smallCaps ? [runSwitch('smallCaps', true)] : []),
    ...(own.capitals ? [runSwitch('caps', true)] : []),
    ...(color ? [textColor(color)] : []),
    ...(size ? [fontSize(size)] : []),
    ...(spacing ? [letterSpacing(spacing)] : []),
    ...(own.underline ? [underline('single')] : []),
    ...(background ? [runProperty('shd', filled(background))] : []),
    ...(raised ? [verticalAlign(raised)] : []),
  ];
}
