// Slides in gray, or in black and white, as a printer without colors shows them, and what each shape wants to be there.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { colorChoices } from '#pages/slides/deck/print-settings.tsx';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { BlackWhiteMode } from '#pptx/deck-model/black-white.ts';
import { tr } from '#types/tr.ts';

/**
 * Builds two command tables from short lists of modes. The first switches how the session shows
 * colors by setting one field of it, and edits nothing. The second writes a mode to the selected
 * shapes through view.edit, so it is closed while the view is read-only. The ribbon group names
 * its commands by id, so the ids built from the lists and those in the group have to agree.
 */
const modes: readonly (readonly [BlackWhiteMode, string])[] = [
  ['auto', tr('Automatic')],
  ['gray', tr('Grayscale')],
  ['ltGray', tr('Light Grayscale')],
  ['invGray', tr('Inverse Grayscale')],
  ['grayWhite', tr('Gray with White Fill')],
  ['blackGray', tr('Black with Grayscale Fill')],
  ['blackWhite', tr('Black with White Fill')],
  ['black', tr('Black')],
  ['white', tr('White')],
  ['hidden', tr('Don’t Show')],
];

const icons = { color: 'Color', gray: 'CircleHalfFill', blackWhite: 'DarkTheme' } as const;

export const slideColorCommands = commandTable(
  (view: SlideEditor) => ({ session: view.session }),
  colorChoices.map(([colors, label]) => ({
    id: `view.colors.${colors}`,
    label: colors === 'color' ? tr('In Color') : label,
    icon: icons[colors],
    now: ({ session }) => ({ checked: session.colors === colors }),
    run: ({ session }) => void (session.colors = colors),
  })),
  {
    ribbon: {
      view: [
        {
          label: tr('Color'),
          controls: [
            toggle('view.colors.color', true),
            toggle('view.colors.gray', true),
            rows,
            toggle('view.colors.blackWhite', true),
            menu(
              tr('Selected Shapes'),
              'ShapeIntersect',
              modes.map(([mode]) => `shape.bw.${mode}`),
            ),
          ],
        },
      ],
    },
  },
);

export const blackWhiteCommands = commandTable(
  (view: SlideEditor) => {
    // Graphic frames are left out here, so a mixed selection changes only its other shapes, and a
    // selection of nothing but frames leaves the commands disabled.
    const shapes = view.selected.filter(({ elementTag }) => elementTag !== 'p:graphicFrame');
    return { view, shapes, enabled: !view.readOnly && shapes.length > 0 };
  },
  modes.map(([mode, label]) => ({
    id: `shape.bw.${mode}`,
    label,
    // A shape without a mode of its own counts as 'auto'. The length is checked first because
    // every() is true for an empty list, which would check all modes at once. Shapes with
    // different modes leave every entry unchecked.
    now: ({ shapes }) => ({
      checked: shapes.length > 0 && shapes.every(shape => (shape.blackWhiteMode ?? 'auto') === mode),
    }),
    run: ({ view, shapes }) =>
      view.edit(
        shapes.map(({ id }) => ({
          type: 'shape.bwMode',
          slideIndex: view.current,
          shapeId: String(id),
          mode,
        })),
      ),
  })),
);
