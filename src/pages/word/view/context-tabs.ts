// The ribbon's tabs for what is selected: a table, a picture or a shape.

import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { chartTab } from '#pages/charts/chart-tab.ts';
import type { ColorChoice, RibbonGroup, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { tablePartGroup } from '#pages/shared/commands/table-commands.ts';
import { diagramTab } from '#pages/shared/diagrams/diagram-tab.ts';
import { equationTab, placementControl } from '#pages/shared/equations/equation-tab.ts';
import { cropToMenu } from '#pages/shared/objects/commands/crop-to.ts';
import { type FormatKind, formatKind, formatTab } from '#pages/shared/objects/format-tab.ts';
import { bendControl, letterColors, letterMenus } from '#pages/shared/objects/letter-group.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import { wrapCommands } from '#pages/word/commands/object-commands.ts';
import { cellBorderIds, penStyles, penWidths } from '#pages/word/commands/tables/cell-border-commands.ts';
import {
  cellAlignCommands,
  deleteCommands,
  fitCommands,
  selectCommands,
  splitCommands,
  textCommands,
} from '#pages/word/commands/tables/table-commands.ts';
import { tableStyleChoices } from '#pages/word/tables/style-gallery.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { headerTab } from './header-tab.ts';

/** What the selection is about. */
export type RibbonContext =
  'table' | FormatKind | 'header' | 'equation' | 'diagram' | 'inserted' | 'empty' | 'newTable';

/** `colors` are those by which drawn objects name the theme's. */
export function contextTabs(
  context: ReadonlySet<RibbonContext>,
  theme: readonly ColorChoice[],
  colors: ColorsBySlot,
  model: WordDocumentModel,
): RibbonTab[] {
  // The order of this list decides if several kinds were present: with both 'shape' and 'chart' in
  // the set, 'shape' would win. `ribbonContext` adds at most one kind, so normally there is
  // nothing to choose.
  const kind = (['shape', 'line', 'picture', 'chart'] as const).find(each => context.has(each));
  // The order here is the order of the tabs in the answer. A chart gets two, its own and the
  // format tab that each kind has. 'newTable', 'inserted' and 'empty' add no tab: they are looked
  // at only beside a table, an object kind or an equation. `opens` is set on a copy, made by
  // spreading, so that the shared `tableTab` and what `objectTab` answers stay untouched.
  return [
    ...(context.has('table')
      ? [{ ...designTab(theme, model), opens: context.has('newTable') }, tableTab]
      : []),
    ...(kind === 'chart' ? [chartTab({ colors, data: ['chart.data', 'chart.refresh'] })] : []),
    ...(context.has('diagram') ? [diagramTab(colors)] : []),
    ...(kind ? [{ ...objectTab(kind, colors), opens: context.has('inserted') }] : []),
    ...(context.has('header') ? [headerTab] : []),
    ...(context.has('equation')
      ? [equationTab(context.has('empty'), [placementControl, button('equation.options')])]
      : []),
  ];
}

/**
 * Asks each part of the editor separately and gathers the answers, so several can hold at once: a
 * caret in a table within a header yields both 'table' and 'header', and `contextTabs` then shows
 * the tabs of both. An empty set means that no such tab is shown.
 */
export function ribbonContext({
  session,
  selection,
  objects,
  stories,
  equations,
}: WordWriting): ReadonlySet<RibbonContext> {
  const context = new Set<RibbonContext>();
  if (equations.editor.isOpen) context.add('equation');
  if (equations.editor.isNew) context.add('empty');
  // The focus alone decides, not the anchor: a selection drawn from the text into a table counts
  // as being in the table, one drawn out of it doesn't.
  if (tableAt(session.document, selection.focus.paragraph)) context.add('table');
  // A table counts as new while its insertion is the step that undo names; the next edit with
  // another name ends that. The comparison is by translated text, so the name given to the
  // inserting edit has to be this very string. After the caret has left the table this may still
  // be added, but without 'table' it has no effect.
  if (session.undoName === tr('Insert Table')) context.add('newTable');
  // Takes the kind from what is selected among the charts' objects, which covers pictures, shapes
  // and lines too. Nothing is added when there is no kind.
  const kind = formatKind(objects.charts.selected());
  if (kind) context.add(kind);
  if (objects.newObject) context.add('inserted');
  if (objects.diagrams.host.diagram() !== undefined) context.add('diagram');
  if (stories.header) context.add('header');
  return context;
}

/**
 * Needs no theme colors, so one constant serves all pictures, whereas the text group has to be
 * made for the colors at hand.
 */
const pictureGroup: RibbonGroup = {
  label: tr('Picture'),
  controls: [
    { kind: 'toggle', command: 'picture.crop', large: true },
    cropToMenu(true),
    button('picture.change', true),
    rows,
    button('picture.uncrop', true),
  ],
};

/**
 * A function because the letter colors depend on the theme of the document. The two text box
 * commands stand on either side of `rows`, apart from each other.
 */
const textGroup = (colors: ColorsBySlot): RibbonGroup => ({
  label: tr('Text'),
  controls: [
    ...letterColors(colors),
    button('textBox.link', true),
    rows,
    ...letterMenus,
    bendControl(),
    button('textBox.unlink', true),
  ],
});

/**
 * Only pictures and shapes have a group of their own; for a line or a chart `own` is empty and the
 * tab holds just what `formatTab` gives to all kinds. Wrapping and the alternative text are handed
 * over for each kind alike.
 */
const objectTab = (kind: FormatKind, colors: ColorsBySlot): RibbonTab =>
  formatTab({
    kind,
    palette: objectPalette(colors),
    colors,
    own: kind === 'picture' ? [pictureGroup] : kind === 'shape' ? [textGroup(colors)] : [],
    arranging: [menu(tr('Wrap Text'), 'TextWrap', wrapCommands, true), button('object.altText', true)],
  });

/**
 * Made anew on each call of `contextTabs`, because the gallery's choices are read from the model
 * and the color lists from the theme: a style added to the document appears with the next call.
 * The layout tab depends on neither and is a constant.
 */
const designTab = (theme: readonly ColorChoice[], model: WordDocumentModel): RibbonTab => ({
  id: 'tableDesign',
  label: tr('Table Design'),
  contextual: true,
  groups: [
    tablePartGroup,
    {
      label: tr('Styles'),
      controls: [
        {
          kind: 'gallery',
          command: 'table.style',
          choices: tableStyleChoices(model),
          tileMenu: ['table.modifyStyle'],
          more: ['table.modifyStyle'],
        },
      ],
    },
    {
      label: tr('Cells'),
      controls: [
        menu(tr('Borders'), 'BorderAll', cellBorderIds, true),
        { kind: 'choice', command: 'table.pen.style', choices: penStyles, width: 118 },
        { kind: 'color', command: 'table.pen.color', theme, automatic: tr('Automatic'), first: '#4472C4' },
        rows,
        { kind: 'choice', command: 'table.pen.width', choices: penWidths, width: 118 },
        { kind: 'color', command: 'table.shading', theme, none: tr('No Color'), first: '#DDEBF7' },
      ],
    },
  ],
});

/**
 * Built once when the module loads, labels included, and the same object is handed out each time,
 * so nobody may change it in place. Like the other constants here it stands below `contextTabs`,
 * which works because that function is called only after the whole module has run.
 */
const tableTab: RibbonTab = {
  id: 'table',
  label: tr('Table Layout'),
  contextual: true,
  groups: [
    {
      label: tr('Rows & Columns'),
      controls: [
        menu(tr('Select'), 'TableSimple', selectCommands, true),
        menu(tr('Delete'), 'TableDismiss', deleteCommands, true),
        button('table.rowAbove', true),
        button('table.rowBelow', true),
        rows,
        button('table.columnLeft', true),
        button('table.columnRight', true),
      ],
    },
    {
      label: tr('Merge'),
      controls: [
        button('table.merge', true),
        rows,
        menu(tr('Split Cells'), 'TableSplit', ['table.splitCells', ...splitCommands, 'table.splitTable']),
      ],
    },
    {
      label: tr('Cell Size'),
      controls: [
        { kind: 'length', command: 'table.height' },
        button('table.distributeRows'),
        menu(tr('AutoFit'), 'AutoFitWidth', fitCommands),
        rows,
        { kind: 'length', command: 'table.width' },
        button('table.distributeColumns'),
      ],
    },
    {
      label: tr('Alignment'),
      controls: [
        menu(tr('Align Text'), 'AlignCenterVertical', cellAlignCommands),
        menu(tr('Text Direction'), 'TextDirectionRotate90Right', [
          'table.turn.none',
          'table.turn.down',
          'table.turn.up',
        ]),
        rows,
        button('table.left'),
        button('table.center'),
        button('table.right'),
      ],
    },
    {
      label: tr('Data'),
      controls: [
        large('table.properties'),
        button('table.sortUp', true),
        { kind: 'toggle', command: 'table.headerRows', text: true },
        menu(tr('Rows across Pages'), 'DocumentPageBreak', ['table.keepRows', 'table.breakRows']),
        rows,
        button('table.sortDown', true),
        menu(tr('Convert to Text'), 'TextAlignLeft', textCommands),
        button('table.formula', true),
      ],
    },
  ],
};
