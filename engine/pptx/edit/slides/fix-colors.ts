// Gives colors of the theme fixed ones wherever a slide uses them. The theme itself stays, and with it all other slides.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { ThemeColorSlot } from '#drawing/theme/theme-scheme.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { colorMapOf } from '#pptx/edit/shapes/color-names.ts';
import { editPart, idOf } from '#pptx/edit/shapes/edit-shape.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';

/** `#rrggbb` by the theme's slots; those not named stay colors of the theme. */
export type FixedColors = { readonly [Slot in ThemeColorSlot]?: string };

const shapes = ['sp', 'cxnSp', 'pic', 'graphicFrame'];

/** `locked` are the ids of shapes that stay as they are; a group has none of its own. */
export function fixColors(
  scope: EditScope,
  slide: string,
  colors: FixedColors,
  locked: ReadonlySet<string> = new Set(),
): void {
  const fixed = colorsByName(colors, colorMapOf(scope.parts, slide));
  editPart(scope, slide, root => fixIn(root, fixed, locked));
  for (const { type, target } of partRelationships(scope.parts, slide)) {
    const part = resolveRelationshipTarget(slide, target);
    if (!/\/diagram(?:Colors|Drawing)$/.test(type) || !scope.parts.has(part)) continue;
    const lists = type.endsWith('Colors') ? ['fillClrLst', 'linClrLst', 'effectClrLst', 'txFillClrLst'] : [];
    editPart(scope, part, root => {
      const areas = lists.length > 0 ? lists.flatMap(name => walk(root, name)) : [root];
      for (const area of areas) fixIn(area, fixed, new Set());
    });
  }
}

/** The same for markup that isn't part of the slide yet; `names` are those that its slide has for the slots. */
export function fixColorsIn(
  markup: LosslessNode,
  colors: FixedColors,
  names: Readonly<Record<string, string>>,
): void {
  fixIn(markup, colorsByName(colors, names), new Set());
}

const usual: Readonly<Record<string, string>> = { tx1: 'dk1', bg1: 'lt1', tx2: 'dk2', bg2: 'lt2' };

const colorsByName = (colors: FixedColors, names: Readonly<Record<string, string>>) => (name: string) =>
  colors[(names[name] ?? usual[name] ?? name) as keyof FixedColors];

function fixIn(
  parent: LosslessNode,
  fixed: (name: string) => string | undefined,
  locked: ReadonlySet<string>,
): void {
  for (const child of elements(parent)) {
    if (hasLocalName(child, 'schemeClr')) {
      const color = fixed(attribute(child, 'val') ?? '');
      if (!color) continue;
      const own = makeColorElement(color);
      // Lighter and darker shades stay so.
      Object.assign(child, create(own.name, { val: attribute(own, 'val') ?? '' }, child.children));
    } else if (!anyLocalName(child, shapes) || !locked.has(idOf(child))) fixIn(child, fixed, locked);
  }
}
