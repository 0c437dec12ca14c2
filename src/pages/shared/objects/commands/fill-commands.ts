// Fills beyond a plain color: gradients, patterns and pictures.
import { toBase64 } from '#core/bytes/base64.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { FillEditor, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { pickPictureFile } from '#pages/shared/pictures/picked-pictures.ts';
import { standInOf } from '#pages/shared/pictures/stand-in.ts';
import { readImagePixelSize } from '#painting/pictures/picture-headers.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { paintedObjects } from '#shapes/place/frames.ts';
import { tr } from '#types/tr.ts';
import { formatSelected } from './look-commands.ts';

/** From the object's own color to a lighter or darker one. */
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
 * The preset is both what is written into the fill and the end of the command's id: `pct20` makes
 * `pattern.pct20`.
 */
export const patterns: readonly (readonly [preset: string, label: string])[] = [
  ['pct20', tr('Dots')],
  ['ltUpDiag', tr('Light Stripes')],
  ['wdUpDiag', tr('Wide Stripes')],
  ['smGrid', tr('Small Grid')],
  ['lgCheck', tr('Checkerboard')],
  ['horzBrick', tr('Bricks')],
];

/**
 * The ids must be the same as those in `moreFillTable`. Both are made from the same lists, so a
 * new gradient or pattern reaches both by itself; only the picture's id is spelled out twice.
 */
export const fillCommands = [
  ...gradients.map(([id]) => `gradient.${id}`),
  ...patterns.map(([preset]) => `pattern.${preset}`),
  'shape.pictureFill',
];

/** The color that a new fill begins with. */
export function mainColor(fill: Fill | undefined): string {
  // A fill without a color of its own gives that of its first gradient stop, else the foreground
  // of its pattern. What follows the first bar is cut off, so that `theme:accent1|lumMod=50000`
  // gives `theme:accent1`; otherwise each gradient made from another would add one more ending.
  const first = fill?.color ?? fill?.gradientStops?.[0]?.color ?? fill?.patternForeground;
  return first?.split('|')[0] ?? 'theme:accent1';
}

/** Asks for a picture that shall fill the selected objects. */
export const choosePictureFill = (editor: FillEditor): Promise<void> =>
  choosePicture(picture => fillWithPicture(editor, tr('Picture Fill'), picture));

/** Asks for a picture to fill something with. */
export async function choosePicture(take: (picture: Blob) => Promise<void>): Promise<void> {
  // Where no file is picked, `take` is not called and nothing changes.
  const file = await pickPictureFile();
  if (file) await take(file);
}

/** `step` is what Undo calls it. */
export async function fillWithPicture(editor: FillEditor, step: string, picture: Blob): Promise<void> {
  // The picture is read before `formatSelected` looks at the selection, so the fill goes to what
  // is selected once reading has ended.
  formatSelected(editor, step, { fill: await pictureFillOf(picture) });
}

/**
 * The bytes go into the fill itself as base64. What `standInOf` answers is spread after them, so
 * its keys would win over equal ones above. The fit is given only together with a size that could
 * be read.
 */
export async function pictureFillOf(picture: Blob): Promise<FillWithPicture> {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const imageSize = readImagePixelSize(bytes);
  return {
    type: 'picture',
    imageData: toBase64(bytes),
    imageContentType: picture.type,
    ...(await standInOf(picture)),
    ...(imageSize && { imageSize, imageFit: 'cover' }),
  };
}

function fillFacts(editor: ObjectEditor) {
  const painted = paintedObjects(editor.objects(), editor.selected());
  // One object that isn't a line is enough; lines alone leave the commands disabled.
  const enabled = !editor.readOnly && painted.some(({ kind }) => kind !== 'line');
  return { editor, fill: painted[0]?.format.fill, enabled };
}

type Row = CommandRow<ReturnType<typeof fillFacts>>;

export const moreFillTable = commandTable(fillFacts, [
  ...gradients.map(
    ([id, label, end, form]): Row => ({
      id: `gradient.${id}`,
      label,
      run({ editor, fill }) {
        // The color is that of the first painted object, and all selected ones get the same
        // gradient. For `dark`, `theme:accent1` gives the stops `theme:accent1` and
        // `theme:accent1|lumMod=50000`.
        const color = mainColor(fill);
        const gradientStops = [
          { position: 0, color },
          { position: 1, color: `${color}${end}` },
        ];
        formatSelected(editor, label, { fill: { type: 'gradient', gradientStops, ...form } });
      },
    }),
  ),
  ...patterns.map(
    ([patternPreset, label]): Row => ({
      id: `pattern.${patternPreset}`,
      label,
      // Only the preset counts here, so a pattern in other colors is checked as well.
      now: ({ fill }) => ({ checked: fill?.patternPreset === patternPreset }),
      run({ editor, fill }) {
        const colors = { patternForeground: mainColor(fill), patternBackground: 'theme:lt1' };
        formatSelected(editor, tr('Pattern'), { fill: { type: 'pattern', patternPreset, ...colors } });
      },
    }),
  ),
  { id: 'shape.pictureFill', label: tr('Picture…'), run: ({ editor }) => choosePictureFill(editor) },
]);
