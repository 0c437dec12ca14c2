// What is done to the colors of pictures: brightness and contrast, recoloring, transparency.
import { remembered } from '#core/lists/remembered.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { recolorPresets } from '#drawing/fills/recolor-presets.ts';
import type { PictureRecolor } from '#drawing/model/paint.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { Choice, RibbonControl } from '#pages/shared/commands/ribbon.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { pickPictureColor } from '#pages/shared/objects/place/pick-color.ts';
import { applyImageFilters } from '#painting/painter/picture-filters.ts';
import { recolorFilters } from '#painting/shapes/recolor.ts';
import { tr } from '#types/tr.ts';

export const pictureColorTable = commandTable(
  (editor: ObjectEditor) => {
    // Other objects in a mixed selection are passed over. The first picture gives the values
    // shown, but `change` goes to all pictures.
    const pictures = editor.selected().filter(({ kind }) => kind === 'picture');
    const format = pictures[0]?.format ?? {};
    const change = (
      step: string,
      recolor: { readonly [Key in keyof PictureRecolor]: PictureRecolor[Key] | null },
    ) =>
      editor.format(
        step,
        pictures.map(({ id }) => id),
        recolor,
      );
    return { editor, pictures, format, change, enabled: pictures.length > 0 && !editor.readOnly };
  },
  [
    {
      id: 'picture.corrections',
      label: tr('Corrections'),
      icon: 'BrightnessHigh',
      // A picture without corrections counts as `0 0`, which is the value of the tile in the
      // middle.
      now: ({ format: { imageLuminance: now } }) => ({
        value: correctionText(now?.brightness ?? 0, now?.contrast ?? 0),
      }),
      run({ change }, value) {
        // `0.2 -0.4` gives a brightness of 0.2 and a contrast of -0.4. An empty or missing value
        // splits into a single part, so the contrast is undefined and nothing changes.
        const [brightness, contrast] = (value ?? '').split(' ').map(Number);
        if (brightness === undefined || contrast === undefined) return;
        // Two zeros are the same as no correction, so null is sent instead of an entry without
        // effect.
        const isNeutral = brightness === 0 && contrast === 0;
        change(tr('Corrections'), { imageLuminance: isNeutral ? null : { brightness, contrast } });
      },
    },
    {
      id: 'picture.color',
      label: tr('Color'),
      icon: 'Color',
      now: ({ format }) => ({ value: format.imageRecolor ?? ownColors }),
      run({ change }, value) {
        if (value) change(tr('Picture Color'), { imageRecolor: value === ownColors ? null : value });
      },
    },
    {
      id: 'picture.transparency',
      label: tr('Transparency'),
      icon: 'TransparencySquare',
      // The format holds opacity, the control shows transparency in percent: 0.85 gives 15.
      // Without rounding, the remainder of the subtraction would keep the text from matching that
      // of a tile.
      now: ({ format: { imageOpacity = 1 } }) => ({ value: String(Math.round((1 - imageOpacity) * 100)) }),
      run({ change }, value) {
        // The text `0` isn't empty and so passes the check; it becomes null, for an opaque
        // picture. `30` becomes an opacity of 0.7.
        if (value)
          change(tr('Transparency'), { imageOpacity: value === '0' ? null : 1 - Number(value) / 100 });
      },
    },
    {
      id: 'picture.transparentColor',
      label: tr('Set Transparent Color'),
      icon: 'Eyedropper',
      // The color is picked from one picture, so exactly one must be selected, in an editor that
      // can hand out its file.
      now: ({ editor, pictures, format, enabled }) => ({
        enabled: enabled && pictures.length === 1 && editor.picture !== undefined,
        checked: format.imageTransparentColor !== undefined,
      }),
      // Works as a switch: where a transparent color is set, it is taken away without asking for
      // another.
      async run({ editor, pictures: [picture], format, change }) {
        if (format.imageTransparentColor !== undefined) {
          change(tr('Transparent Color'), { imageTransparentColor: null });
          return;
        }
        // The wait may be long, but `change` keeps the pictures found before it, so the color goes
        // to the one it was picked from. Without a color nothing happens.
        const color = await pickPictureColor(editor, picture!);
        if (color) change(tr('Transparent Color'), { imageTransparentColor: color });
      },
    },
  ],
);

/**
 * The table above reads this and `correctionText` only inside its functions. They must not run
 * while the module is still loading, as a constant read before its declaration throws.
 */
const ownColors = 'none';
const correctionText = (brightness: number, contrast: number) => `${brightness} ${contrast}`;

/**
 * Used for brightness and contrast alike, which makes 25 tiles: for each contrast, all five
 * brightnesses.
 */
const steps = [-0.4, -0.2, 0, 0.2, 0.4];
/**
 * Adds the plus that numbers lack by themselves: 0.2 gives `+20 %`, -0.4 gives `-40 %`, and 0 has
 * no sign.
 */
const percent = (share: number) => `${share > 0 ? '+' : ''}${Math.round(share * 100)} %`;

const fixedNames: Readonly<Record<string, string>> = {
  grayscale: tr('Grayscale'),
  sepia: tr('Sepia'),
  washout: tr('Washout'),
  blackWhite25: tr('Black and White: 25%'),
  blackWhite50: tr('Black and White: 50%'),
  blackWhite75: tr('Black and White: 75%'),
};

function presetLabel(name: string): string {
  // `dark:accent3` becomes Accent 3, Dark; any row other than `dark` is called light. Names in
  // `fixedNames` are taken from there first, so the parts don't matter for them.
  const [row, slot = ''] = name.split(':');
  const color = slot === 'dk2' ? tr('Text 2') : tr('Accent {number}', { number: slot.replace('accent', '') });
  return (
    fixedNames[name] ?? (row === 'dark' ? tr('{color}, Dark', { color }) : tr('{color}, Light', { color }))
  );
}

/** The names of recolorings, for lists. */
export const recolorChoices: readonly Choice[] = [
  { value: ownColors, label: tr('No Recolor') },
  ...[...recolorPresets.keys()].map(value => ({ value, label: presetLabel(value) })),
];

const transparencies = [0, 15, 30, 50, 65, 80, 95];

/** A hill under the sky as a picture with these colors would show it. */
function sampleOf(recolor: PictureRecolor, colors: ColorsBySlot): string {
  // One pixel for each color of the scene, as red, green, blue and alpha, so that the filters for
  // real pictures can work on them.
  const pixels = Uint8ClampedArray.from(
    [
      [0xb5, 0xd8, 0xf3, 0xff],
      [0x5c, 0x9a, 0x4a, 0xff],
      [0xf6, 0xc3, 0x3c, 0xff],
    ].flat(),
  );
  // The filters change the pixels in place, so this has to come before the colors are read from
  // them.
  applyImageFilters(pixels, recolorFilters(recolor, colors) ?? {});
  // A pixel takes four bytes, hence the starts 0, 4 and 8. The alpha byte is left out, as the
  // opacity is set on the drawing as a whole.
  const [sky, hill, sun] = [0, 4, 8].map(at => `rgb(${pixels.slice(at, at + 3).join(' ')})`);
  const scene = `<path d="M0 0H48V32H0Z" fill="${sky}"/><circle cx="36" cy="10" r="5" fill="${sun}"/><path d="M0 26Q14 8 28 20T48 20V32H0Z" fill="${hill}"/>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 32" width="48" height="32"><g opacity="${recolor.imageOpacity ?? 1}">${scene}</g></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

const gallery = (
  command: string,
  choices: readonly Choice[],
  button: string,
  more: readonly string[] = [],
): RibbonControl => ({ kind: 'gallery', command, choices, button, ...(more.length > 0 && { more }) });

/** The controls of the ribbon; their tiles show the colors of the document's theme. */
export const pictureColorControls = remembered((colors: ColorsBySlot): readonly RibbonControl[] =>
  controlsFor(colors),
);

/**
 * The values of the tiles must be written just as `now` answers them in the table, such as `0.2
 * -0.4`, `none` or `15`, for the current one to be found among them. Whoever changes the text on
 * one side has to change the other.
 */
const controlsFor = (colors: ColorsBySlot): readonly RibbonControl[] => [
  gallery(
    'picture.corrections',
    steps.flatMap(contrast =>
      steps.map(brightness => ({
        value: correctionText(brightness, contrast),
        label: tr('Brightness {brightness}, Contrast {contrast}', {
          brightness: percent(brightness),
          contrast: percent(contrast),
        }),
        picture: sampleOf({ imageLuminance: { brightness, contrast } }, colors),
      })),
    ),
    tr('Corrections'),
  ),
  gallery(
    'picture.color',
    recolorChoices.map(choice => ({
      ...choice,
      picture: sampleOf(recolorPresets.get(choice.value) ?? {}, colors),
    })),
    tr('Color'),
    ['picture.transparentColor'],
  ),
  gallery(
    'picture.transparency',
    transparencies.map(share => ({
      value: String(share),
      label: tr('{percent} % transparent', { percent: share }),
      picture: sampleOf({ imageOpacity: 1 - share / 100 }, colors),
    })),
    tr('Transparency'),
  ),
];
