// What can be done with pictures that are drawings (SVG): other colors for the whole, or shapes in their place.
import { toBase64 } from '#core/bytes/base64.ts';
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import { readSvg, type SvgPaint } from '#drawing/svg/read-svg.ts';
import { type SvgStyle, type SvgStylePaint, styleSvg, svgStrokeWidth } from '#drawing/svg/style-svg.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { pointsText } from '#pages/shared/lengths.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import { drawingOf, iconChoices } from '#pages/shared/pictures/icon-pictures.ts';
import { changePicture, standInOf } from '#pages/slides/commands/insert-commands.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';

async function convertToShapes(view: SlidesView, drawing: SlideShape): Promise<void> {
  const { slide } = view;
  if (!slide) return;
  const known = new Set(slide.shapes.map(({ id }) => id));
  const svg = await view.session.drawing(drawing.svgImageData!);
  const { unknown = [], graphics = [] } = svg ? readSvg(svg) : {};
  if (unknown.length > 0 || graphics.length === 0) {
    const parts = unknown.join(', ') || tr('nothing that is drawn');
    await view.host.showError(
      new Error(tr('This picture holds what no shape can show ({parts}), so it stays a picture.', { parts })),
    );
    return;
  }
  await view.edit([
    { type: 'picture.convertSvgToShape', slideIndex: slide.index, shapeId: String(drawing.id) },
  ]);
  const made = view.slide?.shapes.find(
    ({ id, parentGroupId }) => !known.has(id) && parentGroupId === undefined,
  );
  if (made) view.select({ shapes: [made.id] });
}

/** Repaints a drawing, and the picture of it that other programs show. */
async function restyle(
  view: SlidesView,
  drawing: SlideShape,
  name: string,
  change: (now: SvgStyle) => SvgStyle,
): Promise<void> {
  const { slide } = view;
  const svg = await view.session.drawing(drawing.svgImageData!);
  if (!svg || !slide) return;
  const style = change(styleOf(view, svg));
  const width = style.stroke ? svgStrokeWidth(svg, style.stroke.widthPt, drawing.width) : 0;
  const painted = new Blob([styleSvg(svg, style, width)], { type: 'image/svg+xml' });
  const at = { slideIndex: slide.index, shapeId: String(drawing.id) };
  const imageData = toBase64(new Uint8Array(await painted.arrayBuffer()));
  const { imageCrop } = drawing;
  await view.edit(
    [
      {
        type: 'picture.replace',
        ...at,
        imageData,
        imageContentType: painted.type,
        ...(await standInOf(painted)),
      },
      ...(imageCrop ? [{ type: 'shape.update' as const, ...at, updates: { imageCrop } }] : []),
    ],
    { name },
  );
}

/** What most of a drawing looks like now. */
function styleOf(view: SlidesView, svg: string): SvgStyle {
  const [first] = readSvg(svg).graphics;
  const paint = ({ color }: SvgPaint = {}) => (color ? paintOf(view, color) : null);
  const stroke = paint(first?.stroke);
  return { fill: paint(first?.fill), stroke: stroke && { ...stroke, widthPt: 1 } };
}

function paintOf(view: SlidesView, chosen: string): SvgStylePaint {
  const color = resolveColorText(chosen, view.objects.colors) ?? '#000000';
  const [, themeColor] = /^theme:(\w+)$/.exec(chosen) ?? [];
  return { color, ...(themeColor && { themeColor }) };
}

/** Another icon in the colors of the one before it. */
async function changeIcon(view: SlidesView, drawing: SlideShape, name: string): Promise<void> {
  const icon = drawingOf(name);
  const before = await view.session.drawing(drawing.svgImageData!);
  if (!icon || !before) return;
  const style = styleOf(view, before);
  const width = style.stroke ? svgStrokeWidth(icon, style.stroke.widthPt, drawing.width) : 0;
  await changePicture(view, new Blob([styleSvg(icon, style, width)], { type: 'image/svg+xml' }));
}

const weights = [0.25, 0.5, 1, 1.5, 2.25, 3, 4.5];

function drawingFacts(view: SlidesView) {
  const [drawing, ...others] = view.selected;
  const isDrawing = drawing?.svgImageData && drawing.elementTag === 'p:pic' && others.length === 0;
  return isDrawing ? { view, drawing, enabled: !view.readOnly } : undefined;
}

type Row = CommandRow<NonNullable<ReturnType<typeof drawingFacts>>>;

export const drawingCommands = commandTable(
  drawingFacts,
  [
    {
      id: 'drawing.fill',
      label: tr('Graphics Fill'),
      icon: 'PaintBucket',
      run: ({ view, drawing }, color = 'none') =>
        restyle(view, drawing, tr('Graphics Fill'), now => ({
          ...now,
          fill: color === 'none' ? null : paintOf(view, color),
        })),
    },
    {
      id: 'drawing.outline',
      label: tr('Graphics Outline'),
      icon: 'ColorLine',
      run: ({ view, drawing }, color = 'none') =>
        restyle(view, drawing, tr('Graphics Outline'), ({ fill, stroke }) => ({
          fill,
          stroke: color === 'none' ? null : { ...paintOf(view, color), widthPt: stroke?.widthPt ?? 1 },
        })),
    },
    ...weights.map(
      (widthPt): Row => ({
        id: `drawing.weight${widthPt}`,
        get label() {
          return pointsText(widthPt);
        },
        run: ({ view, drawing }) =>
          restyle(view, drawing, tr('Graphics Outline'), ({ fill, stroke }) => ({
            fill,
            stroke: { ...(stroke ?? paintOf(view, 'theme:dk1')), widthPt },
          })),
      }),
    ),
    {
      id: 'drawing.icon',
      label: tr('Change Icon'),
      icon: 'Emoji',
      run: ({ view, drawing }, name = '') => changeIcon(view, drawing, name),
    },
    {
      id: 'picture.toShapes',
      label: tr('Convert to Shape'),
      icon: 'ShapeOrganic',
      run: ({ view, drawing }) => convertToShapes(view, drawing),
    },
  ],
  { menus: { object: ['picture.toShapes'] } },
);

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
