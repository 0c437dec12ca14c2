// The format pane's fields for the colors of pictures.
import type { PictureRecolor } from '#drawing/model/paint.ts';
import { recolorChoices } from '#pages/shared/objects/commands/picture-colors.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';
import { colorField, formatField, type SectionMaker, shared } from './section.ts';

/** Of a picture, or of one that fills a shape. */
const coloringOf = ({ kind, format }: DrawnObject): PictureRecolor | undefined =>
  kind === 'picture' ? format : format.fill?.type === 'picture' ? format.fill : undefined;

/** The preset's name; the colors between which a picture runs may also be a person's own. */
const recolorOf = ({ format }: { readonly format: PictureRecolor }): string =>
  format.imageRecolor ?? (format.imageDuotone ? 'own' : 'none');

/**
 * Works on pictures and on shapes filled with one alike, by first bringing both to the same form.
 * Numbers and the recolor choice show what all have in common; the first picture supplies whatever
 * a change must carry along.
 */
export const pictureSection: SectionMaker = (editor, _, painted) => {
  // Puts the coloring in the place of `format`, so that the readers below needn't know whether it
  // came from the picture itself or from a shape's fill. Objects without a picture drop out.
  const pictures = painted.flatMap(object => {
    const colored = coloringOf(object);
    return colored ? [{ ...object, format: colored }] : [];
  });
  if (pictures.length === 0) return [];
  // Changes are addressed to these ids, so other selected objects are left alone.
  const ids = pictures.map(({ id }) => id);
  // Brightness and contrast are written together as one `imageLuminance`, so each field spreads
  // this to keep the other. With brightness 0.2, typing 40 for contrast writes { brightness: 0.2,
  // contrast: 0.4 }.
  const { imageLuminance: light = { brightness: 0, contrast: 0 } } = pictures[0]!.format;
  // Set only if the first picture has two colors and no preset's name, as `recolorOf` looks at the
  // name first. Without it the two color fields are left out.
  const own = recolorOf(pictures[0]!) === 'own' ? pictures[0]!.format.imageDuotone : undefined;
  // Shares are kept as fractions and shown as whole percent: 0.256 shows as 26, and typing 26
  // writes 0.26. The label also names the step.
  const percent = (
    id: string,
    label: string,
    least: number,
    read: (format: PictureRecolor) => number,
    change: (share: number) => FormatChange,
  ) =>
    formatField<number>(
      {
        id,
        label,
        kind: 'number',
        unit: '%',
        least,
        most: 100,
        value: shared(pictures, ({ format }) => Math.round(read(format) * 100)),
      },
      typed => editor.format(label, ids, change(typed / 100)),
    );
  // Transparency is the rest of the opacity: 0.7 shows as 30, and typing 30 writes 0.7 again.
  // Choosing 'own' starts from the theme's dk1 and lt1; each color field then replaces one of the
  // two and keeps the other.
  return [
    {
      label: tr('Picture'),
      fields: [
        percent(
          'pictureBrightness',
          tr('Brightness'),
          -100,
          ({ imageLuminance }) => imageLuminance?.brightness ?? 0,
          brightness => ({ imageLuminance: { ...light, brightness } }),
        ),
        percent(
          'pictureContrast',
          tr('Contrast'),
          -100,
          ({ imageLuminance }) => imageLuminance?.contrast ?? 0,
          contrast => ({ imageLuminance: { ...light, contrast } }),
        ),
        percent(
          'pictureTransparency',
          tr('Transparency'),
          0,
          ({ imageOpacity = 1 }) => 1 - imageOpacity,
          share => ({ imageOpacity: 1 - share }),
        ),
        formatField<string>(
          {
            id: 'pictureRecolor',
            label: tr('Recolor'),
            kind: 'choice',
            value: shared(pictures, recolorOf) ?? '',
            choices: [...recolorChoices, { value: 'own', label: tr('Two Colors of Choice') }],
          },
          name =>
            editor.format(
              tr('Picture Color'),
              ids,
              name === 'own'
                ? { imageDuotone: { color1: 'theme:dk1', color2: 'theme:lt1' } }
                : { imageRecolor: name === 'none' ? null : name },
            ),
        ),
        ...(own
          ? [
              colorField(editor, 'pictureDark', tr('Dark Color'), own.color1, color1 =>
                editor.format(tr('Picture Color'), ids, { imageDuotone: { ...own, color1 } }),
              ),
              colorField(editor, 'pictureLight', tr('Light Color'), own.color2, color2 =>
                editor.format(tr('Picture Color'), ids, { imageDuotone: { ...own, color2 } }),
              ),
            ]
          : []),
      ],
    },
  ];
};
