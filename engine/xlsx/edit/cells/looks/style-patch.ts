// Changes of cell formats: put together, and applied to a resolved format.
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Formats } from '#xlsx/model/formats.ts';
import type {
  Border,
  Borders,
  CellFont,
  CellStyle,
  Color,
  ColorChoice,
  Fill,
  StylePatch,
} from '#xlsx/model/style.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { applyColorTint } from '#xlsx/read/styles/colors.ts';

/** One patch that does what the two do one after the other. */
export function mergePatch(base: StylePatch | undefined, next: StylePatch): StylePatch {
  // With nothing to merge into, the caller gets `next` itself and not a copy.
  if (!base) return next;
  // These four are taken out because they can't simply survive beside `next`: a fill, a pattern
  // and a gradient replace one another, and a built-in number belongs to the format code it came
  // with.
  const { fill, pattern, gradient, numberFormatBuiltin, ...kept } = base;
  // A `fill` of null counts as well, since it takes the paint away. If a pattern in `base`
  // outlived a plain fill in `next`, patchedFill would find the pattern first and the new color
  // would never show.
  const repaints = 'fill' in next || 'pattern' in next || 'gradient' in next;
  // Font, borders and protection are merged by their keys, so { bold: true } and then { italic:
  // true } gives both. A border side is replaced as a whole.
  return {
    ...kept,
    ...(!repaints && {
      ...(fill !== undefined && { fill }),
      ...(pattern && { pattern }),
      ...(gradient && { gradient }),
    }),
    ...(next.numberFormat === undefined && numberFormatBuiltin !== undefined && { numberFormatBuiltin }),
    ...next,
    ...((base.font || next.font) && { font: { ...base.font, ...next.font } }),
    ...((base.borders || next.borders) && { borders: { ...base.borders, ...next.borders } }),
    ...((base.protection || next.protection) && { protection: { ...base.protection, ...next.protection } }),
  };
}

/** The index of a format with the patch applied: the stored format that it began with stays its base. */
export function patchedFormat(formats: Formats, index: number, patch: StylePatch, theme: Theme): number {
  // A format that came from a patch is traced back to its base. Bold and then italic on format 5
  // is recorded as one patch on 5, not as a chain of formats.
  const made = formats.madeFrom(index);
  const base = made?.base ?? index;
  // The recorded patch counts from the base, but the look is worked out from the format at
  // `index`, which has the earlier changes in it already, so only the new patch is applied.
  return formats.add(base, mergePatch(made?.patch, patch), () =>
    applyStylePatch(formats.style(index), patch, theme),
  );
}

/** Gives cells that number format, and leaves the rest of their looks. */
export function numberFormatter(
  { formats, theme }: Pick<Workbook, 'formats' | 'theme'>,
  numberFormat: string,
): (cell: Cell) => Cell {
  // Old index to new index, kept as long as the returned function: a thousand cells in one format
  // have it patched once.
  const known = new Map<number, number>();
  return cell => {
    // A cell that has the code already comes back as the same object.
    if (cell.style.numberFormat === numberFormat) return cell;
    const styleIndex =
      known.get(cell.styleIndex) ?? patchedFormat(formats, cell.styleIndex, { numberFormat }, theme);
    known.set(cell.styleIndex, styleIndex);
    // The index and the resolved style are replaced together, as both describe the same format.
    return { ...cell, styleIndex, style: formats.style(styleIndex) };
  };
}

/**
 * Undefined comes back for no choice, for "automatic" and for a theme color that doesn't exist. A
 * caller that must tell "leave it" from "no color" has to check the choice first, as patchedFont
 * does.
 */
function colorOf(choice: ColorChoice | undefined, theme: Theme): Color | undefined {
  if (choice === undefined || choice === 'automatic') return undefined;
  // Upper case makes "#ff0000" and "#FF0000" one value for comparisons with ===.
  if (typeof choice === 'string') return choice.toUpperCase();
  const color = theme.colors[choice.theme];
  return color && applyColorTint(color, choice.tint ?? 0);
}

/** A value that takes away what was there, changes it, or leaves it. */
function changed<T>(before: T | undefined, change: T | null | undefined): T | undefined {
  // A plain `change ?? before` would not do, because null would then keep the old value instead of
  // removing it.
  return change === undefined ? before : (change ?? undefined);
}

/**
 * Builds a new style and leaves the given one as it is. With ?? a false or 0 in the patch counts
 * as a change: an indent of 0 replaces one of 2.
 */
export function applyStylePatch(style: CellStyle, patch: StylePatch, theme: Theme): CellStyle {
  const code = patch.numberFormat;
  // A new code never keeps the old built-in number: it takes the one in the patch, or else what is
  // found for the code. A checkbox or pivot button that is off is left out instead of stored as
  // false.
  return {
    numberFormat: code ?? style.numberFormat,
    builtinNumberFormat:
      code === undefined ? style.builtinNumberFormat : (patch.numberFormatBuiltin ?? builtInFormatId(code)),
    font: patch.font ? patchedFont(style.font, patch.font, theme) : style.font,
    fill: patchedFill(style.fill, patch, theme),
    borders: patch.borders ? patchedBorders(style.borders, patch.borders, theme) : style.borders,
    horizontal: patch.horizontal ?? style.horizontal,
    vertical: patch.vertical ?? style.vertical,
    wrap: patch.wrap ?? style.wrap,
    shrinkToFit: patch.shrinkToFit ?? style.shrinkToFit,
    indent: patch.indent ?? style.indent,
    textRotation: patch.textRotation ?? style.textRotation,
    readingOrder: changed(style.readingOrder, patch.readingOrder),
    justifyLastLine: patch.justifyLastLine ?? style.justifyLastLine,
    protection: { ...style.protection, ...patch.protection },
    quotePrefix: patch.quotePrefix ?? style.quotePrefix,
    ...((patch.checkbox ?? style.checkbox) && { checkbox: true }),
    ...((patch.pivotButton ?? style.pivotButton) && { pivotButton: true }),
  };
}

export function patchedFont(font: CellFont, patch: NonNullable<StylePatch['font']>, theme: Theme): CellFont {
  // A font chosen by its name no longer follows the theme.
  const scheme = patch.family !== undefined && patch.scheme === undefined ? null : patch.scheme;
  // A scheme decides the family, even over one that the patch names. With { family: 'Carlito' }
  // alone the scheme became null above, so the name is used and the old scheme is removed. Looks
  // that are turned off become undefined, because sameFont would see false and undefined as
  // different.
  return {
    family:
      scheme === 'major'
        ? theme.majorFont
        : scheme === 'minor'
          ? theme.minorFont
          : (patch.family ?? font.family),
    size: patch.size ?? font.size,
    color: patch.color === undefined ? font.color : colorOf(patch.color, theme),
    bold: (patch.bold ?? font.bold) || undefined,
    italic: (patch.italic ?? font.italic) || undefined,
    underline: changed(font.underline, patch.underline),
    strike: (patch.strike ?? font.strike) || undefined,
    verticalAlign: changed(font.verticalAlign, patch.verticalAlign),
    scheme: changed(font.scheme, scheme),
  };
}

/**
 * A gradient goes before a pattern and a pattern before a plain fill. Whichever applies replaces
 * the old fill entirely, with nothing of it mixed in.
 */
function patchedFill(before: Fill | undefined, patch: StylePatch, theme: Theme): Fill | undefined {
  const { fill, pattern, gradient } = patch;
  if (gradient) {
    // Each stop needs a color, so one that is automatic or missing from the theme becomes white.
    const stops = gradient.stops.map(({ position, color }) => ({
      position,
      color: colorOf(color, theme) ?? '#FFFFFF',
    }));
    // A `path` decides the kind; without it the gradient is linear, at 0 degrees unless told
    // otherwise.
    return gradient.path
      ? { kind: 'path', ...gradient.path, stops }
      : { kind: 'linear', degrees: gradient.degrees ?? 0, stops };
  }
  if (pattern) {
    return {
      kind: 'pattern',
      pattern: pattern.pattern,
      foreground: colorOf(pattern.foreground, theme),
      background: colorOf(pattern.background, theme),
    };
  }
  // Undefined leaves the fill. Null takes it away, and so does a color that resolves to nothing,
  // such as "automatic".
  if (fill === undefined) return before;
  const color = fill === null ? undefined : colorOf(fill, theme);
  return color === undefined ? undefined : { kind: 'solid', color };
}

function patchedBorders(before: Borders, patch: NonNullable<StylePatch['borders']>, theme: Theme): Borders {
  // A changed side is replaced whole: a red border that gets only a new line loses its red.
  // Undefined keeps the old side, and null removes it.
  const side = (name: 'left' | 'right' | 'top' | 'bottom' | 'diagonal'): Border | undefined => {
    const change = patch[name];
    if (change === undefined) return before[name];
    return change === null ? undefined : { line: change.line, color: colorOf(change.color, theme) };
  };
  return {
    left: side('left'),
    right: side('right'),
    top: side('top'),
    bottom: side('bottom'),
    diagonal: side('diagonal'),
    diagonalUp: patch.diagonalUp ?? before.diagonalUp,
    diagonalDown: patch.diagonalDown ?? before.diagonalDown,
  };
}

/** The patch that gives any cell this look; the arrows of a PivotTable stay with their cells. */
export function stylePatchOf(style: CellStyle): StylePatch {
  // What is taken out here is nested or needs another form in a patch; the rest has the same names
  // in both. Colors are resolved by now, so the patch holds fixed ones and no links to the theme,
  // which definedPatch puts back for named styles.
  const { font, fill, borders, builtinNumberFormat, pivotButton, ...plain } = style;
  const { family, size, color, bold, italic, underline, strike, verticalAlign, scheme } = font;
  const line = (side: 'left' | 'right' | 'top' | 'bottom' | 'diagonal') => {
    const border = borders[side];
    return border ? { line: border.line, ...(border.color && { color: border.color }) } : null;
  };
  // Missing looks are spelled out as null, false or "automatic", because a key that is left out
  // would leave the target's own look. A plain style put on a bold cell thus turns the bold off.
  return {
    ...plain,
    ...(builtinNumberFormat !== undefined && { numberFormatBuiltin: builtinNumberFormat }),
    readingOrder: plain.readingOrder ?? null,
    font: {
      family,
      size,
      color: color ?? 'automatic',
      bold: bold === true,
      italic: italic === true,
      underline: underline ?? null,
      strike: strike === true,
      verticalAlign: verticalAlign ?? null,
      scheme: scheme ?? null,
    },
    borders: {
      left: line('left'),
      right: line('right'),
      top: line('top'),
      bottom: line('bottom'),
      diagonal: line('diagonal'),
      diagonalUp: borders.diagonalUp === true,
      diagonalDown: borders.diagonalDown === true,
    },
    ...fillPatchOf(fill),
  };
}

/**
 * The way back from patchedFill: each kind of fill becomes the one key that makes it again.
 */
function fillPatchOf(fill: Fill | undefined): Pick<StylePatch, 'fill' | 'pattern' | 'gradient'> {
  // Null and not an empty patch, which would leave the target's fill in place.
  if (!fill) return { fill: null };
  switch (fill.kind) {
    case 'solid':
      return { fill: fill.color };
    case 'pattern': {
      const { pattern, foreground, background } = fill;
      return { pattern: { pattern, ...(foreground && { foreground }), ...(background && { background }) } };
    }
    case 'linear':
      // No `path` here, since its presence alone would make patchedFill build the other kind of
      // gradient.
      return { gradient: { degrees: fill.degrees, stops: fill.stops } };
    case 'path': {
      const { left, right, top, bottom, stops } = fill;
      return { gradient: { path: { left, right, top, bottom }, stops } };
    }
  }
}
