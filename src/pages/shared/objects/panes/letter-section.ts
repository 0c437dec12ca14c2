// The format pane's fields for the paint of an object's letters.
import { noFill } from '#pages/shared/objects/commands/letter-commands.ts';
import { tr } from '#types/tr.ts';
import { colorField, formatField, type SectionMaker } from './section.ts';

export const letterSection: SectionMaker = ({ letters }) => {
  if (!letters) return [];
  const { look = {}, change } = letters;
  const width = look.textOutlineWidthPt ?? 0;
  return [
    {
      label: tr('Text ¦letters'),
      fields: [
        colorField(letters, 'letterColor', tr('Text Fill'), look.color, color =>
          change(tr('Text Fill'), { ...noFill, color }),
        ),
        formatField<boolean>(
          {
            id: 'letterOutline',
            label: tr('Text Outline'),
            kind: 'switch',
            value: look.textOutlineColor !== undefined,
          },
          on =>
            change(tr('Text Outline'), {
              textOutlineGradient: undefined,
              textOutlineColor: on ? 'theme:dk1' : undefined,
              textOutlineWidthPt: on ? width || 1 : undefined,
            }),
        ),
        ...(look.textOutlineColor === undefined
          ? []
          : [
              colorField(letters, 'letterOutlineColor', tr('Outline Color'), look.textOutlineColor, color =>
                change(tr('Text Outline'), { textOutlineColor: color, textOutlineWidthPt: width || 1 }),
              ),
              formatField<number>(
                {
                  id: 'letterOutlineWidth',
                  label: tr('Outline Weight'),
                  kind: 'number',
                  unit: 'pt',
                  value: width,
                  most: 1584,
                },
                points =>
                  change(tr('Text Outline'), {
                    textOutlineColor: look.textOutlineColor,
                    textOutlineWidthPt: points,
                  }),
              ),
            ]),
      ],
    },
  ];
};
