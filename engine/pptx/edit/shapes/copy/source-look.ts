// A copied shape in another design that looks as it does at its source: what it has from the theme there becomes its own.
import { keepColors } from '#charts/create/theme-override.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { type LosslessNode, localName, sameNamespace, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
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
import { namespaceOf } from '#pptx/stored/markup/vocabularies.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';

/** What shapes of a slide take from its theme. */
export interface Design extends ThemeScheme {
  /** What the slide calls the theme's colors. */
  readonly names: Readonly<Record<string, string>>;
  /** The theme's fonts and styles as it stores them, but for pictures. */
  readonly schemes: readonly string[];
}

/** The design of a slide, layout or master. */
export function designOf(parts: PartMap, part: string): Design {
  const theme = themePartOf(parts, part);
  const text = theme && getPartXml(parts, theme);
  const scheme = readThemeScheme(text ? parsePartTree(text).root : undefined);
  return { ...scheme, names: colorMapOf(parts, part), schemes: text ? schemesOf(text) : [] };
}

function schemesOf(theme: string): string[] {
  const root = parseElement(theme);
  const held = first(root, 'themeElements');
  return ['fontScheme', 'fmtScheme'].flatMap(name => {
    const scheme = first(held, name);
    if (!scheme) return [];
    for (const list of elements(scheme)) list.children = list.children.map(withoutPicture);
    return scopeNativeFragment(serialize(scheme), { a: namespaceOf('a') }, bindingsAt(root));
  });
}

const withoutPicture = (fill: LosslessNode | string) =>
  typeof fill !== 'string' && localName(fill) === 'blipFill'
    ? create(sameNamespace(fill, 'solidFill'), {}, [
        create(sameNamespace(fill, 'schemeClr'), { val: 'phClr' }),
      ])
    : fill;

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

/** Letters that name no typeface have that of the theme. */
function nameTypefaces(copy: LosslessNode, { minor }: Design['fonts']): void {
  for (const run of [...walk(copy, 'r'), ...walk(copy, 'fld')]) {
    const look = ensure(run, 'a:rPr');
    if (!first(look, 'latin')) setChild(look, create('a:latin', { typeface: minor.latin }));
  }
}

/** The same for the charts and diagrams that came with the copy in parts of their own. */
export function fixDrawnParts(scope: EditScope, came: readonly Link[], design: Design): void {
  for (const { kind, target } of came) {
    if (/^diagram(?:Data|Drawing|Colors)$/.test(kind))
      editPart(scope, target, root => {
        fixDesign(root, design);
        nameTypefaces(root, design.fonts);
      });
    if (/^chart(?:Ex)?$/.test(kind))
      changeDeckParts(scope.parts, parts => {
        const chart = target.slice(1);
        // Colors that a chart has from nowhere but the theme aren't written in it.
        if (!parts.related(chart, 'themeOverride')) keepColors(parts, chart, design.colors, design);
      });
  }
}

/** A table has most of its look from a style, which names colors of the theme. */
export function fixTable(
  scope: EditScope,
  slide: string,
  id: string,
  { tableData }: SlideShape,
  { colors, fonts, names }: Design,
): void {
  const { parts = {}, ...style } = tableData?.tableStyle ?? { id: '', name: '' };
  // What the style leaves open is the theme's color of texts.
  const text = { color: `theme:${names.tx1 ?? 'dk1'}`, ...parts.wholeTbl?.text };
  const whole = { ...style, parts: { ...parts, wholeTbl: { ...parts.wholeTbl, text } } };
  const styleId = addTableStyle(scope, fixedLook(whole, colors));
  editShape(scope, slide, id, frame => {
    const [table] = walk(frame, 'tbl');
    if (!table) return;
    setChild(ensure(table, 'a:tblPr'), create('a:tableStyleId', {}, [styleId]));
    nameTypefaces(table, fonts);
  });
}
