// The ribbon's tab for selected objects: Shape Format, Line Format or Picture Format, alike in every editor.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { ColorChoice, RibbonControl, RibbonGroup, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import { alignCommands, groupCommands, orderCommands, rotateCommands } from './commands/arrange-commands.ts';
import { fillCommands } from './commands/fill-commands.ts';
import { arrowCommands, dashCommands, effectCommands, weightCommands } from './commands/look-commands.ts';
import { pictureStyleChoices } from './commands/picture-styles.ts';
import { pictureToolGroup } from './commands/picture-tools.ts';
import { quickStyles } from './commands/quick-styles.ts';
import { sizeCommandIds } from './commands/size-commands.ts';
import type { DrawnObject } from './object-editor.ts';
import { formChoices } from './shape-gallery.ts';

/**
 * A kind that is added here needs a label below, as the record must name each one. formatTab
 * compares with these words, so a new kind would get the Edit Shape group unless it is left out
 * there as lines and charts are.
 */
export type FormatKind = 'shape' | 'line' | 'picture' | 'chart';

const labels: Readonly<Record<FormatKind, string>> = {
  shape: tr('Shape Format'),
  line: tr('Line Format'),
  picture: tr('Picture Format'),
  chart: tr('Format'),
};

/** What the selected objects are together; nothing where none is selected. */
export function formatKind(selected: readonly DrawnObject[]): FormatKind | undefined {
  // `every` is true for an empty list, so without this an empty selection would count as a line.
  if (selected.length === 0) return undefined;
  if (selected.every(({ kind }) => kind === 'line')) return 'line';
  // The cast holds because an empty selection has already returned.
  const [{ kind }] = selected as [DrawnObject];
  const isAlike = selected.every(each => each.kind === kind);
  // Text boxes, groups, frames and mixed selections fall back to 'shape'. Two pictures give
  // 'picture', while a picture and a chart, or a line and a text box, give 'shape'.
  return isAlike && (kind === 'picture' || kind === 'chart') ? kind : 'shape';
}

/**
 * What an editor brings to the tab. The four optional lists are empty by default and are spread in
 * at fixed places, so an editor can add controls but can't reorder or drop the common ones.
 */
export interface FormatTabOptions {
  readonly kind: FormatKind;
  /**
   * Offered for fill and outline alike. It isn't worked out from `colors` here, so the caller
   * keeps the two in step.
   */
  readonly palette: readonly ColorChoice[];
  /**
   * Quick styles of shapes and the picture tools are made from these, so a tab built before the
   * colors change still holds the old ones.
   */
  readonly colors: ColorsBySlot;
  /** What only this editor has for them; stands before arranging and size. */
  readonly own?: readonly RibbonGroup[];
  /** Further menus for lines. */
  readonly lines?: readonly RibbonControl[];
  /** Further menus beside order and alignment, such as how text flows around. */
  readonly arranging?: readonly RibbonControl[];
  /** How they are told; stands beside the Selection Pane. */
  readonly told?: readonly RibbonControl[];
}

/**
 * Builds the whole tab anew at each call. What a kind doesn't have is spread in as an empty list,
 * so no gaps are left and the order stays the same: styles, picture tools, the editor's own
 * groups, Edit Shape, Arrange, Size. For a line, that leaves out the quick styles, fill, picture
 * tools and Edit Shape, and adds Arrows.
 */
export function formatTab({
  kind,
  palette,
  colors,
  own = [],
  lines = [],
  arranging = [],
  told = [],
}: FormatTabOptions): RibbonTab {
  // Fill and outline differ only in their command, their first color and their word for having
  // none.
  const color = (command: string, first: string, none: string): RibbonControl => ({
    kind: 'color',
    command,
    theme: palette,
    first,
    none,
  });
  const length = (command: string): RibbonControl => ({ kind: 'length', command });
  // The order counts: the first id is taken for the height and the second for the width. The cast
  // hides this from the compiler, so swapping them in the list would swap the two fields without
  // an error.
  const [height, width] = sizeCommandIds as [string, string];
  return {
    id: 'format',
    label: labels[kind],
    contextual: true,
    groups: [
      {
        label: kind === 'picture' ? tr('Picture Styles') : tr('Shape Styles'),
        rank: 4,
        controls: [
          ...(kind === 'shape'
            ? [{ kind: 'gallery', command: 'shape.style', choices: quickStyles(colors) } as const]
            : []),
          ...(kind === 'shape' || kind === 'chart'
            ? [
                color('shape.fill', 'theme:accent1', tr('No Fill')),
                menu(tr('More Fills'), 'ColorFill', fillCommands),
              ]
            : []),
          ...(kind === 'picture'
            ? [{ kind: 'gallery', command: 'picture.style', choices: pictureStyleChoices } as const]
            : []),
          color('shape.outline', 'theme:dk1', tr('No Outline')),
          menu(tr('Line Weight'), 'LineThickness', weightCommands),
          rows,
          menu(tr('Dashes'), 'LineDashes', dashCommands),
          ...lines,
          ...(kind === 'line' ? [menu(tr('Arrows'), 'ArrowRight', arrowCommands)] : []),
          menu(tr('Effects'), 'Sparkle', effectCommands),
          toggle('pane.format'),
        ],
      },
      ...(kind === 'picture' ? [pictureToolGroup(colors)] : []),
      ...own,
      ...(kind === 'line' || kind === 'chart'
        ? []
        : [
            {
              label: tr('Edit Shape'),
              controls: [
                {
                  kind: 'gallery',
                  command: 'shape.change',
                  choices: formChoices(),
                  button: tr('Change Shape'),
                  smallTiles: true,
                } as const,
                toggle('shape.editPoints', true),
              ],
            },
          ]),
      {
        label: tr('Arrange'),
        rank: 1,
        controls: [
          ...arranging,
          menu(tr('Order'), 'PositionForward', orderCommands, true),
          menu(tr('Align'), 'AlignLeft', alignCommands, true),
          menu(tr('Group'), 'Group', groupCommands, true),
          menu(tr('Rotate'), 'RotateRight', rotateCommands, true),
          { kind: 'toggle', command: 'pane.selection', text: true },
          ...told,
        ],
      },
      { label: tr('Size'), rank: 2, controls: [length(height), rows, length(width)] },
    ],
  };
}
