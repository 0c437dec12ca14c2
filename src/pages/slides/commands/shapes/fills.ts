// Fills beyond a plain color: gradients, patterns and pictures.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import { blobUri } from '#pages/slides/deck/deck-pictures.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import { tr } from '#types/tr.ts';
import { paintedShapes, updateShapes } from './shape-commands.ts';

/**
 * An update can also carry null or no fill; here there is always one to describe.
 */
type Fill = NonNullable<ShapeUpdate['fill']>;

/** From the shape's own color to a lighter or darker one. */
const gradients: readonly (readonly [id: string, label: string, end: string, form: Partial<Fill>])[] = [
  ['down', tr('Gradient Down'), '|lumMod=60000|lumOff=40000', { gradientAngle: 90 }],
  ['right', tr('Gradient to the Right'), '|lumMod=60000|lumOff=40000', { gradientAngle: 0 }],
  ['dark', tr('Gradient to Dark'), '|lumMod=50000', { gradientAngle: 90 }],
  [
    'middle',
    tr('Gradient from the Middle'),
    '|lumMod=50000',
    { gradientPath: 'circle', gradientFillToRect: { left: 0.5, top: 0.5, right: 0.5, bottom: 0.5 } },
  ],
];

/**
 * The first entry is both the end of the command's id and the preset that is written to the shape,
 * so changing it changes both.
 */
const patterns: readonly (readonly [preset: string, label: string])[] = [
  ['pct20', tr('Dots')],
  ['ltUpDiag', tr('Light Stripes')],
  ['wdUpDiag', tr('Wide Stripes')],
  ['smGrid', tr('Small Grid')],
  ['lgCheck', tr('Checkerboard')],
  ['horzBrick', tr('Bricks')],
];

/**
 * These ids must stay equal to those that fillArea builds from the same two lists, or a menu would
 * name commands that don't exist.
 */
export const fillCommands = [
  ...gradients.map(([id]) => `fill.${id}`),
  ...patterns.map(([preset]) => `fill.${preset}`),
  'fill.picture',
];

/** The color that a new fill begins with. */
function colorOf(view: SlidesView): string {
  // The first painted shape decides for the whole selection; with none selected, the accent color
  // at the end is used.
  const { fill } = paintedShapes(view)[0] ?? {};
  // A plain color comes first, then the first stop of a gradient, then the lines of a pattern, so
  // switching between kinds of fill keeps the color.
  const first = fill?.color ?? fill?.gradientStops?.[0]?.color ?? fill?.patternForeground;
  // Modifiers are cut off, so theme:accent2|lumMod=50000 becomes theme:accent2. Otherwise choosing
  // gradients again and again would pile them up.
  return first?.split('|')[0] ?? 'theme:accent1';
}

function choosePicture(view: SlidesView): void {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = 'image/png,image/jpeg,image/gif,image/bmp,image/webp,image/tiff';
  // Set before the click below that opens the file dialog. The shapes are looked up only after the
  // file is read, so the fill goes to what is selected by then.
  input.onchange = async () => {
    const [file] = input.files ?? [];
    // Nothing was chosen, so the old fill stays.
    if (!file) return;
    const uri = await blobUri(file);
    // The operation takes bare base64, so the head of the data URI is dropped:
    // data:image/png;base64,AAAA leaves AAAA.
    const imageData = uri.slice(uri.indexOf(',') + 1);
    updateShapes(view, tr('Picture Fill'), {
      fill: { type: 'picture', imageData, imageContentType: file.type },
    });
  };
  input.click();
}

export const fillArea: CommandArea = view => {
  const shapes = paintedShapes(view);
  const enabled = shapes.length > 0 && !view.readOnly;
  return [
    ...gradients.map(([id, label, end, form]) =>
      command(
        `fill.${id}`,
        label,
        () => {
          // Read when the command runs, so the gradient starts from the color the shape has at
          // that time.
          const color = colorOf(view);
          // For the dark gradient, theme:accent1 runs to theme:accent1|lumMod=50000. As the end
          // refers to the same theme color, both ends follow a change of theme.
          const gradientStops = [
            { position: 0, color },
            { position: 1, color: `${color}${end}` },
          ];
          // The cast is needed because the form is only a partial fill, whose angle or path
          // depends on the row.
          updateShapes(view, label, { fill: { type: 'gradient', gradientStops, ...form } as Fill });
        },
        { enabled },
      ),
    ),
    ...patterns.map(([patternPreset, label]) =>
      command(
        `fill.${patternPreset}`,
        label,
        () => {
          // The pattern's lines take over the shape's color, on the light theme color as
          // background.
          const fill = { patternPreset, patternForeground: colorOf(view), patternBackground: 'theme:lt1' };
          updateShapes(view, tr('Pattern'), { fill: { type: 'pattern', ...fill } });
        },
        { enabled, checked: shapes[0]?.fill?.patternPreset === patternPreset },
      ),
    ),
    command('fill.picture', tr('Picture…'), () => choosePicture(view), { enabled }),
  ];
};
