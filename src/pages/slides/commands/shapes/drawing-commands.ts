// What can be done with pictures that are drawings (SVG): other colors for the whole, or shapes in their place.
import { toBase64 } from '#core/bytes/base64.ts';
import { hexOf } from '#drawing/colors/color-spaces.ts';
import { type ColorsBySlot, parseCssColor, resolveColorText } from '#drawing/colors/color-text.ts';
import { readSvg } from '#drawing/svg/read-svg.ts';
import {
  commonSvgLook,
  type SvgLook,
  type SvgStyle,
  type SvgStylePaint,
  styleSvg,
  svgStrokeWidth,
} from '#drawing/svg/style-svg.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import { drawingOf, iconChoices } from '#pages/shared/pictures/icon-pictures.ts';
import { standInOf } from '#pages/shared/pictures/stand-in.ts';
import { pointsText } from '#pages/shared/settings/lengths.ts';
import { pictureChange } from '#pages/slides/shapes/insert-content.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * Checks first whether the whole drawing can be shown as shapes, and only then edits, so a picture
 * is never half converted. What the edit made is found by comparing shape ids before and after.
 */
async function convertToShapes(view: SlideTools, drawing: SlideShape): Promise<void> {
  const { slide } = view;
  if (!slide) return;
  // Must be gathered before the edit, as afterwards old and new shapes can't be told apart.
  const known = new Set(slide.shapes.map(({ id }) => id));
  const svg = await view.session.drawing(drawing.svgImageData!);
  // A drawing that can't be loaded ends up with two empty lists, and so takes the same path as one
  // that draws nothing.
  const { unknown = [], graphics = [] } = svg ? readSvg(svg) : {};
  if (unknown.length > 0 || graphics.length === 0) {
    // Joining an empty list gives an empty string, which falls through to the general wording.
    const parts = unknown.join(', ') || tr('nothing that is drawn');
    await view.host.showError(
      new UserFacingError(
        tr('This picture holds what no shape can show ({parts}), so it stays a picture.', { parts }),
      ),
    );
    return;
  }
  await view.edit([
    { type: 'picture.convertSvgToShape', slideIndex: slide.index, shapeId: String(drawing.id) },
  ]);
  // The slide is read from the view again, since the one held above is from before the edit.
  // Shapes with a parent group are passed over, so that a new group is selected as a whole and not
  // by one of its members.
  const made = view.slide?.shapes.find(
    ({ id, parentGroupId }) => !known.has(id) && parentGroupId === undefined,
  );
  if (made) view.select({ shapes: [made.id] });
}

/** Repaints drawings as one step, and the pictures of them that other programs show. */
async function restyle(
  { view, drawings }: { readonly view: SlideTools; readonly drawings: readonly SlideShape[] },
  name: string,
  change: (svg: string, now: SvgLook, drawing: SlideShape) => SvgStyle,
): Promise<void> {
  // Held on to for the whole run, so that the operations keep naming this slide even if another
  // one is shown while the drawings load.
  const { slide } = view;
  if (!slide) return;
  // The drawings are loaded and painted side by side. Each gives its own list of operations, and
  // nothing is edited until all lists are there; if one of them fails, the deck stays unchanged.
  const repainted = drawings.map(async (drawing): Promise<readonly DeckOperation[]> => {
    const svg = await view.session.drawing(drawing.svgImageData!);
    // An empty list leaves this drawing out while the others are still repainted.
    if (!svg) return [];
    // The callback sees the present look, so it can add a width or a color only where there is no
    // outline yet.
    const style = change(svg, commonSvgLook(svg), drawing);
    const painted = new Blob([styleSvg(svg, style)], { type: 'image/svg+xml' });
    const at = { slideIndex: slide.index, shapeId: String(drawing.id) };
    const imageData = toBase64(new Uint8Array(await painted.arrayBuffer()));
    const standIn = await standInOf(painted);
    // Kept from before the replacement and written again after it in the same batch, so the
    // repainted picture shows the same part.
    const { imageCrop } = drawing;
    return [
      { type: 'picture.replace', ...at, imageData, imageContentType: painted.type, ...standIn },
      ...(imageCrop ? [{ type: 'shape.update' as const, ...at, updates: { imageCrop } }] : []),
    ];
  });
  const operations = (await Promise.all(repainted)).flat();
  // One edit for all drawings, so the change is a single step under the given name. If nothing
  // could be loaded, no empty step is made.
  if (operations.length > 0) await view.edit(operations, { name });
}

/**
 * Turns a chosen color into what the SVG needs: a fixed color to paint with and, for a plain theme
 * color, the name of its slot as well. Text that can't be resolved or parsed becomes opaque black.
 */
function paintOf(view: SlideTools, chosen: string): SvgStylePaint {
  const { rgb, alpha } = parseCssColor(resolveColorText(chosen, view.objects.colors) ?? '') ?? {
    rgb: [0, 0, 0],
    alpha: 1,
  };
  // theme:accent1 gives accent1. A theme color with modifiers, such as theme:accent1|lumMod=50000,
  // doesn't match, because the slot's name alone would lose the modifier; it keeps just the
  // resolved color.
  const [, themeColor] = /^theme:(\w+)$/.exec(chosen) ?? [];
  // Opacity is written only below 1, so an opaque color carries no such field.
  return { color: hexOf(rgb), ...(alpha < 1 && { opacity: alpha }), ...(themeColor && { themeColor }) };
}

async function changeIcons(
  { view, drawings }: { readonly view: SlideTools; readonly drawings: readonly SlideShape[] },
  name: string,
): Promise<void> {
  // Waits for all icons before editing, so that they change in one step.
  const changes = await Promise.all(drawings.map(drawing => changeIcon(view, drawing, name)));
  if (changes.flat().length > 0) await view.edit(changes.flat(), { name: tr('Change Icon') });
}

/** Another icon in the colors of the one before it. */
async function changeIcon(
  view: SlideTools,
  drawing: SlideShape,
  name: string,
): Promise<readonly DeckOperation[]> {
  const icon = drawingOf(name);
  const before = await view.session.drawing(drawing.svgImageData!);
  // With an unknown icon name or a drawing that can't be loaded, this picture is left alone.
  if (!icon || !before) return [];
  const { fill, stroke, strokeWidth } = commonSvgLook(before);
  // Both are drawn equally wide, whatever units they count in.
  const scale = svgStrokeWidth(icon, 1, drawing.width) / svgStrokeWidth(before, 1, drawing.width);
  // A missing fill or outline stays missing in the new icon. If one point is 2 units in the old
  // drawing and 3 in the new one, the scale is 1.5, and an outline of 4 units becomes 6, which
  // looks equally thick.
  const style = {
    fill: fill ? paintOf(view, fill) : null,
    stroke: stroke ? paintOf(view, stroke) : null,
    ...(stroke && { strokeWidth: strokeWidth * scale }),
  };
  return pictureChange(view, drawing, new Blob([styleSvg(icon, style)], { type: 'image/svg+xml' }));
}

/**
 * Widths in points. The commands and the menu both build their ids from this list, as in
 * drawing.weight0.25.
 */
const weights = [0.25, 0.5, 1, 1.5, 2.25, 3, 4.5];

/**
 * Offers the commands only if each selected shape is a picture with SVG data; one other shape
 * among them withdraws the facts. The first drawing is tested as well, since every() is true for
 * an empty selection.
 */
function drawingFacts(view: SlideTools) {
  const drawings = view.selected;
  const [drawing] = drawings;
  const areDrawings = drawings.every(each => each.svgImageData && each.elementTag === 'p:pic');
  return drawing && areDrawings ? { view, drawing, drawings, enabled: !view.readOnly } : undefined;
}

type Row = CommandRow<NonNullable<ReturnType<typeof drawingFacts>>>;

/**
 * Several drawings can be repainted at once, but only one can be converted, because the conversion
 * selects a single result.
 */
const isSingle: Row['now'] = ({ drawings, enabled }) => ({ enabled: enabled && drawings.length === 1 });

export const drawingCommands = commandTable(
  drawingFacts,
  [
    {
      id: 'drawing.fill',
      label: tr('Graphics Fill'),
      icon: 'PaintBucket',
      // Without a color this means no fill, which is null in the style.
      run: (about, color = 'none') =>
        restyle(about, tr('Graphics Fill'), () => ({
          fill: color === 'none' ? null : paintOf(about.view, color),
        })),
    },
    {
      id: 'drawing.outline',
      label: tr('Graphics Outline'),
      icon: 'ColorLine',
      // An outline that is new gets a width of one point, converted to the drawing's own units for
      // its width on the slide. One that is there already is given no width here, so only its
      // color is asked for.
      run: (about, color = 'none') =>
        restyle(about, tr('Graphics Outline'), (svg, { stroke }, drawing) => ({
          stroke: color === 'none' ? null : paintOf(about.view, color),
          ...(!stroke && { strokeWidth: svgStrokeWidth(svg, 1, drawing.width) }),
        })),
    },
    ...weights.map(
      (widthPt): Row => ({
        id: `drawing.weight${widthPt}`,
        // Worked out whenever it is read, not once when the module loads.
        get label() {
          return pointsText(widthPt);
        },
        // A width alone would show nothing on a drawing without an outline, so such a drawing also
        // gets the dark theme color. An existing outline is given no new color.
        run: about =>
          restyle(about, tr('Graphics Outline'), (svg, { stroke }, drawing) => ({
            ...(!stroke && { stroke: paintOf(about.view, 'theme:dk1') }),
            strokeWidth: svgStrokeWidth(svg, widthPt, drawing.width),
          })),
      }),
    ),
    {
      id: 'drawing.icon',
      label: tr('Change Icon'),
      icon: 'Emoji',
      run: (about, name = '') => changeIcons(about, name),
    },
    {
      id: 'picture.toShapes',
      label: tr('Convert to Shape'),
      icon: 'ShapeOrganic',
      now: isSingle,
      // The row is enabled for a single drawing only, so the first one is the whole selection.
      run: ({ view, drawing }) => convertToShapes(view, drawing),
    },
  ],
  { menus: { object: ['picture.toShapes'] } },
);

/**
 * The palette depends on the theme's colors, so the group is built for the colors passed in and
 * not once for all decks.
 */
export function drawingGroup(colors: ColorsBySlot): RibbonGroup {
  const theme = objectPalette(colors);
  return {
    label: tr('Graphics'),
    controls: [
      { kind: 'color', command: 'drawing.fill', theme, first: 'theme:accent1', none: tr('No Fill') },
      { kind: 'color', command: 'drawing.outline', theme, first: 'theme:dk1', none: tr('No Outline') },
      menu(
        tr('Outline Weight'),
        'LineThickness',
        weights.map(weight => `drawing.weight${weight}`),
      ),
      {
        kind: 'gallery',
        command: 'drawing.icon',
        choices: iconChoices,
        button: tr('Change Icon'),
        smallTiles: true,
      },
      rows,
      button('picture.toShapes', true),
    ],
  };
}
