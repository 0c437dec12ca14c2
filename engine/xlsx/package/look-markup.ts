// Parts of a look in the words of the stylesheet: the formats of cells have them, and those of rules and PivotTables.
import type { elementMaker } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { ColorChoice, StylePatch } from '#xlsx/model/style.ts';

type Made = ReturnType<typeof elementMaker>;

export function colorElement(made: Made, name: string, choice: ColorChoice): LosslessNode {
  if (choice === 'automatic') return made(name, { auto: 1 });
  if (typeof choice === 'string') return made(name, { rgb: `FF${choice.slice(1).toUpperCase()}` });
  return made(name, { theme: choice.theme, tint: choice.tint || undefined });
}

/** A gradient or a pattern; nothing for a plain color, of which each kind of format has its own way to tell. */
export function paintElement(made: Made, { gradient, pattern }: StylePatch): LosslessNode | undefined {
  if (gradient) {
    const { path, degrees, stops } = gradient;
    const entries = stops.map(({ position, color }) =>
      made('stop', { position }, [colorElement(made, 'color', color)]),
    );
    return made('gradientFill', path ? { type: 'path', ...path } : { degree: degrees }, entries);
  }
  if (!pattern) return undefined;
  const { foreground, background } = pattern;
  return made('patternFill', { patternType: pattern.pattern }, [
    foreground && colorElement(made, 'fgColor', foreground),
    background && colorElement(made, 'bgColor', background),
  ]);
}

const readingOrders = { leftToRight: 1, rightToLeft: 2 } as const;

/** What the patch says of where text stands in a cell; nothing where it says nothing. */
export function alignmentAttributes(
  patch: StylePatch,
): Readonly<Record<string, string | number>> | undefined {
  const { horizontal, vertical, wrap, shrinkToFit, indent, textRotation, readingOrder, justifyLastLine } =
    patch;
  const flag = (on: boolean | undefined) => (on === undefined ? undefined : Number(on));
  const turned = (degrees: number) => (degrees < 0 ? 90 - degrees : degrees);
  const said: Readonly<Record<string, string | number | undefined>> = {
    horizontal,
    vertical,
    wrapText: flag(wrap),
    shrinkToFit: flag(shrinkToFit),
    indent,
    textRotation:
      textRotation === undefined ? undefined : textRotation === 'stacked' ? 255 : turned(textRotation),
    readingOrder: readingOrder === undefined ? undefined : readingOrder ? readingOrders[readingOrder] : 0,
    justifyLastLine: flag(justifyLastLine),
  };
  const given = Object.entries(said).flatMap(([name, value]) =>
    value === undefined ? [] : [[name, value] as const],
  );
  return given.length > 0 ? Object.fromEntries(given) : undefined;
}
