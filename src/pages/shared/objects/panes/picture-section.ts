// The format pane's fields for the colors of pictures.
import { recolorChoices } from '#pages/shared/objects/commands/picture-colors.ts';
import type { FormatChange, ObjectFormat } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';
import { formatField, type SectionMaker, shared } from './section.ts';

export const pictureSection: SectionMaker = (editor, _, painted) => {
  const pictures = painted.filter(({ kind }) => kind === 'picture');
  if (pictures.length === 0) return [];
  const ids = pictures.map(({ id }) => id);
  const { imageLuminance: light = { brightness: 0, contrast: 0 } } = pictures[0]!.format;
  const percent = (
    id: string,
    label: string,
    least: number,
    read: (format: ObjectFormat) => number,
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
            value: shared(pictures, ({ format }) => format.imageRecolor ?? 'none') ?? '',
            choices: recolorChoices,
          },
          name => editor.format(tr('Picture Color'), ids, { imageRecolor: name === 'none' ? null : name }),
        ),
      ],
    },
  ];
};
