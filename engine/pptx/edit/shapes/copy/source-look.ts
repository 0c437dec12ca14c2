// A copied shape in another design that looks as it does at its source: what it has from the theme there becomes its own.
import { keepColors } from '#charts/create/theme-override.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { readThemeScheme, type ThemeScheme } from '#drawing/theme/theme-scheme.ts';
import type { Link } from '#pptx/building/package-links.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { colorMapOf } from '#pptx/edit/shapes/color-names.ts';
import { editPart, editShape } from '#pptx/edit/shapes/edit-shape.ts';
import { themePartOf } from '#pptx/edit/shapes/insert/theme-defaults.ts';
import { fixColorsIn } from '#pptx/edit/slides/fix-colors.ts';
import { addTableStyle } from '#pptx/edit/tables/own-style.ts';
import { fixedLook } from '#pptx/edit/text/fixed-look.ts';
import { parsePartTree } from '#pptx/reading/package/part-tree.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

/** What shapes of a slide take from its theme. */
export interface Design extends ThemeScheme {
  /** What the slide calls the theme's colors. */
  readonly names: Readonly<Record<string, string>>;
}

/** The design of a slide, layout or master. */
export function designOf(parts: PartMap, part: string): Design {
  const theme = themePartOf(parts, part);
  const text = theme && getPartXml(parts, theme);
  return { ...readThemeScheme(text ? parsePartTree(text).root : undefined), names: colorMapOf(parts, part) };
}

/** Gives copied markup the design's colors and fonts by value. */
export function fixDesign(copy: LosslessNode, { colors, fonts, names }: Design): void {
  fixColorsIn(copy, colors, names);
  const faces: Readonly<Record<string, string>> = {
    '+mj-lt': fonts.major.latin,
    '+mn-lt': fonts.minor.latin,
  };
  for (const font of walk(copy, 'latin')) {
    const face = faces[attribute(font, 'typeface') ?? ''];
    if (face) setAttribute(font, 'typeface', face);
  }
}

/** The same for the charts and diagrams that came with the copy in parts of their own. */
export function fixDrawnParts(scope: EditScope, came: readonly Link[], design: Design): void {
  for (const { kind, target } of came) {
    if (/^diagram(?:Data|Drawing|Colors)$/.test(kind))
      editPart(scope, target, root => fixDesign(root, design));
    if (/^chart(?:Ex)?$/.test(kind))
      changeDeckParts(scope.parts, parts => {
        const chart = target.slice(1);
        // Colors that a chart has from nowhere but the theme aren't written in it.
        if (!parts.related(chart, 'themeOverride')) keepColors(parts, chart, design.colors, design.names);
      });
  }
}

/** A table has most of its look from a style, which names colors of the theme. */
export function fixTable(
  scope: EditScope,
  slide: string,
  id: string,
  { tableData }: SlideShape,
  { colors, fonts }: Design,
): void {
  const { tableStyleId, tableStyle } = tableData ?? {};
  const styleId = tableStyleId && tableStyle && addTableStyle(scope, fixedLook(tableStyle, colors));
  editShape(scope, slide, id, frame => {
    const [table] = walk(frame, 'tbl');
    if (!table) return;
    if (styleId) setChild(ensure(table, 'a:tblPr'), create('a:tableStyleId', {}, [styleId]));
    for (const run of [...walk(table, 'r'), ...walk(table, 'fld')]) {
      const look = ensure(run, 'a:rPr');
      if (!first(look, 'latin')) setChild(look, create('a:latin', { typeface: fonts.minor.latin }));
    }
  });
}
