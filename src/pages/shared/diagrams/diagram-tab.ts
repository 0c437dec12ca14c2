// The ribbon's tab for a selected diagram, and how diagrams are inserted.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { RibbonControl, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { formChoices } from '#pages/shared/objects/shape-gallery.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import { tr } from '#types/tr.ts';
import { addMenu, branchMenu, convertMenu } from './diagram-commands.ts';
import { colorChoices, layoutChoices, styleChoices } from './diagram-gallery.ts';

/**
 * Describes the ribbon's controls for diagrams as plain data: one gallery that inserts a diagram,
 * and the tab for one that is selected. Controls name their commands by string and run nothing
 * here. The same layout choices serve both for inserting and for changing a layout. What the tab
 * shows of colors comes from the colors passed in, so it has to be built again when those change.
 */
export const insertDiagramControl = (): RibbonControl => ({
  kind: 'gallery',
  command: 'insert.smartArt',
  choices: layoutChoices(),
  button: tr('SmartArt'),
  large: true,
});

/** `converts` where plain shapes or text can take its place. */
export function diagramTab(colors: ColorsBySlot, converts = false): RibbonTab {
  // One palette for both color controls of the Shapes group, so fill and outline offer the same
  // theme colors.
  const theme = objectPalette(colors);
  // The two controls made by this differ in their command and in the words for having no color;
  // the color offered first is the same.
  const color = (command: string, none: string): RibbonControl => ({
    kind: 'color',
    command,
    theme,
    first: 'theme:accent2',
    none,
  });
  // The order of groups and of the controls in them is part of the data, including where `rows`
  // stands between controls. `converts` matters only to the last group: by default that holds the
  // reset button alone, and with `true` the Convert menu follows it. A host's `convert` is
  // optional, so a caller has to ask for that menu explicitly.
  return {
    id: 'smartArt',
    label: tr('SmartArt Design'),
    contextual: true,
    opens: true,
    groups: [
      {
        label: tr('Create Graphic'),
        rank: 2,
        controls: [
          menu(tr('Add Shape'), 'AddSquare', addMenu, true),
          { kind: 'toggle', command: 'pane.smartArtText', large: true },
          button('smartArt.promote', true),
          button('smartArt.up', true),
          toggle('smartArt.fromRight', true),
          rows,
          button('smartArt.demote', true),
          button('smartArt.down', true),
          { kind: 'menu', label: tr('Branches'), icon: 'Organization', commands: branchMenu, named: true },
        ],
      },
      {
        label: tr('Layouts'),
        controls: [{ kind: 'gallery', command: 'smartArt.layout', choices: layoutChoices() }],
      },
      {
        label: tr('SmartArt Styles'),
        rank: 1,
        controls: [
          {
            kind: 'gallery',
            command: 'smartArt.colors',
            choices: colorChoices(colors),
            button: tr('Change Colors'),
            large: true,
            smallTiles: true,
          },
          {
            kind: 'gallery',
            command: 'smartArt.style',
            choices: styleChoices(),
            button: tr('SmartArt Styles'),
            large: true,
          },
        ],
      },
      {
        // Of the item that the text pane is at.
        label: tr('Shapes'),
        rank: 1,
        controls: [
          { kind: 'gallery', command: 'smartArt.form', choices: formChoices(), button: tr('Change Shape') },
          color('smartArt.fill', tr('No Fill')),
          button('smartArt.larger'),
          rows,
          color('smartArt.outline', tr('No Outline')),
          button('smartArt.smaller'),
        ],
      },
      {
        label: tr('Reset'),
        controls: [
          large('smartArt.reset'),
          ...(converts ? [menu(tr('Convert'), 'Shapes', convertMenu, true)] : []),
        ],
      },
    ],
  };
}
