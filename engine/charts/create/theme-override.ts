// Another theme, which a chart keeps in a part beside its own.
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { sameNamespace, serialize } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { themeColorSlots } from '#drawing/theme/theme-scheme.ts';

const type = 'application/vnd.openxmlformats-officedocument.themeOverride+xml';
const namespace = 'http://schemas.openxmlformats.org/drawingml/2006/main';

/** Which slots letters and grounds take; slides may have them the other way round. */
const usualMap = { bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2' };

interface KeptTheme {
  /** What the chart's slide calls the colors. */
  readonly names?: Readonly<Record<string, string>>;
  /** Fonts (`fontScheme`), then fills, lines and effects (`fmtScheme`), as the theme stores them. */
  readonly schemes?: readonly string[];
}

/** The chart shows these colors from now on, whatever theme the document around it has; fonts and styles, too, if given. */
export function keepColors(
  parts: StagedParts,
  chart: string,
  colors: ColorsBySlot,
  { names = {}, schemes = [] }: KeptTheme = {},
): void {
  const slots = themeColorSlots.map(slot =>
    create(`a:${slot}`, {}, [create('a:srgbClr', { val: (colors[slot] ?? '#000000').slice(1, 7) })]),
  );
  const scheme = create('a:clrScheme', { name: 'Source' }, slots);
  const folder = chart.slice(0, chart.indexOf('/'));
  const override = serialize(create('a:themeOverride', { 'xmlns:a': namespace }, [scheme, ...schemes]));
  parts.relate(chart, 'themeOverride', parts.add(`${folder}/theme/themeOverride1.xml`, override, type));
  const same = themeColorSlots.slice(4).map(slot => [slot, slot]);
  const root = first(parts.write(chart))!;
  setChild(
    root,
    create(sameNamespace(root, 'clrMapOvr'), { ...usualMap, ...Object.fromEntries(same), ...names }),
  );
}
