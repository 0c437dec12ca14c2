// The ribbon of workbooks.

import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { chartTab, insertChartControl } from '#pages/charts/chart-tab.ts';
import { withGroups } from '#pages/shared/commands/places.ts';
import type {
  Choice,
  ColorChoice,
  RibbonControl,
  RibbonGroup,
  RibbonTab,
} from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, named, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { diagramTab, insertDiagramControl } from '#pages/shared/diagrams/diagram-tab.ts';
import { insertEquationControls } from '#pages/shared/equations/equation-tab.ts';
import { cropToMenu } from '#pages/shared/objects/commands/crop-to.ts';
import { type FormatKind, formatTab } from '#pages/shared/objects/format-tab.ts';
import { letterPaintGroup } from '#pages/shared/objects/letter-group.ts';
import { shapeChoices } from '#pages/shared/objects/shape-gallery.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import { formulaGroups } from '#pages/sheet/formulas/formula-groups.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import { noteGroups } from '#pages/sheet/notes/note-commands.ts';
import { colorsBySlot } from '#pages/sheet/objects/sheet-objects.ts';
import { pivotTabs } from '#pages/sheet/pivots/pivot-tabs.ts';
import { frameTab } from '#pages/sheet/slicers/slicer-commands.ts';
import { sparklineMenu, sparklineTab } from '#pages/sheet/sparklines/sparkline-commands.ts';
import { pivotStyleChoices, tableStyleChoices } from '#pages/sheet/tables/style-gallery.ts';
import { tableTab } from '#pages/sheet/tables/table-tab.ts';
import { families, familyLabels } from '#pages/sheet/typing/family-names.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';
import { localFunctionName } from '#xlsx/formula/localized/names.ts';
import type { FunctionFamily } from '#xlsx/functions/contract.ts';
import { namesOfFamily } from '#xlsx/functions/registry.ts';
import { borderCommands } from './commands/format-commands.ts';
import { pageTab } from './commands/page-tab.ts';
import { ruleMenu } from './commands/rule-commands.ts';
import { sheetTables } from './commands/sheet-commands.ts';
import { dataGroups } from './data/data-groups.ts';
import { cellStyleChoices } from './dialogs/cell-style-choices.ts';
import { customFormat, usualNumberFormats } from './dialogs/number-formats.ts';
import { themeColors } from './theme-colors.ts';

/**
 * Builds the tabs of a workbook's ribbon and keeps each result under a key made of what it was
 * built from. `sheetRibbon` makes that key from the sheet's state and the selected object; if
 * nothing is kept for it, the usual tabs of `newRibbon` are joined with those for the table,
 * PivotTable, chart, diagram, sparkline, frame or object at hand. Groups that need the theme,
 * styles or fitting charts are functions that receive them. Controls only name their commands and
 * do no work themselves.
 */
const numberChoices = [
  ...usualNumberFormats.map(({ code, label }) => ({ value: code, label })),
  { value: customFormat, label: tr('Custom') },
];

/** The list's first entry, which a command without a value shows, tells what is in it. */
const functionList = (label: string, choices: readonly Choice[]): RibbonControl => ({
  kind: 'choice',
  command: 'formula.function',
  width: 118,
  choices: [{ value: '', label }, ...choices],
});

/**
 * The value stays the function's own name and only the label is in the formula language, so the
 * list is sorted by what the person reads. The language is read when the list is built, which is
 * why it is part of the key in `sheetRibbon`.
 */
const functionsOf = (family: FunctionFamily): readonly Choice[] =>
  namesOfFamily(family)
    .map(name => ({ value: name, label: localFunctionName(name, sessionWriting().formulaLanguage) }))
    .sort((one, other) => one.label.localeCompare(other.label));

/** These have lists of their own; all others share one. */
const usualFamilies: readonly FunctionFamily[] = ['math', 'logical', 'lookup', 'text', 'date'];

/**
 * The last list takes the families that are not in `usualFamilies`, in the order of `families`.
 * Each is sorted by itself and carries its label as the group, so a family that is added to
 * `families` alone turns up there without a change here.
 */
const functionLists = (): readonly RibbonControl[] => [
  ...usualFamilies.map(family => functionList(familyLabels[family], functionsOf(family))),
  functionList(
    tr('More'),
    families
      .filter(family => !usualFamilies.includes(family))
      .flatMap(family => functionsOf(family).map(each => ({ ...each, group: familyLabels[family] }))),
  ),
];

/** What the ribbon shows of the workbook. */
type Styles = Pick<
  SheetState,
  | 'theme'
  | 'ownStyles'
  | 'ownTableStyles'
  | 'table'
  | 'pivot'
  | 'frame'
  | 'sparkline'
  | 'fittingCharts'
  | 'undo'
>;

/** Whoever has put something in wants to format it next. */
const tabBehind = (step: string | undefined): string | undefined =>
  new Map([
    [tr('Create Table'), 'tableDesign'],
    [tr('Insert PivotTable'), 'pivotAnalyze'],
    [tr('Insert Sparklines'), 'sparkline'],
    [tr('Insert Slicer'), 'slicer'],
    [tr('Insert Timeline'), 'timeline'],
  ]).get(step ?? '');

/**
 * Shared by all callers of this module: two workbooks with equal keys get the same tabs, so
 * nothing that belongs to one workbook alone may go into them.
 */
const ribbons = new Map<string, readonly RibbonTab[]>();

/** The same for the same theme, styles and kind of selected objects. */
export function sheetRibbon(
  { theme, ownStyles, ownTableStyles, table, pivot, frame, sparkline, fittingCharts, undo }: Styles,
  selected?: FormatKind,
  { chart, diagram, isNew = false }: Pick<SheetState['objects'], 'chart' | 'diagram' | 'isNew'> = {},
): readonly RibbonTab[] {
  // A table, PivotTable or sparkline counts only while no object is selected. `frame`, `chart` and
  // `diagram` are not held back by a selection.
  const inTable = table !== undefined && !selected;
  const inPivot = pivot !== undefined && !selected;
  const hasSparkline = sparkline !== undefined && !selected;
  // Found by the translated name of the step, so the names in `tabBehind` must be the very ones
  // that the steps carry. Create Table gives `tableDesign`; another step, or none, gives nothing,
  // and then no tab is opened on its account.
  const opening = tabBehind(undo);
  // Whatever changes a tab must be in here, or a ribbon kept for another state would be shown. For
  // a table, PivotTable, chart, diagram or sparkline only its presence counts, not which one it
  // is, so their tabs can't depend on more than that. Missing values become empty pieces between
  // the commas, and the workbook's own styles go in as JSON because `join` would not spell out
  // objects.
  const key = [
    opening,
    sessionWriting().formulaLanguage,
    inPivot,
    frame?.kind,
    hasSparkline,
    ...theme,
    selected,
    isNew,
    chart !== undefined,
    diagram !== undefined,
    ...fittingCharts,
    inTable,
    JSON.stringify(ownStyles),
    '',
    ...ownTableStyles,
  ].join();
  let ribbon = ribbons.get(key);
  if (!ribbon) {
    // The tabs of objects, charts and diagrams take the colors by slot, while the groups for cells
    // and the sparkline tab take `themeColors` of the same theme.
    const colors = colorsBySlot(theme);
    // Stays undefined while no object is selected, and then no format tab is added at the end of
    // the ribbon.
    const format =
      selected &&
      formatTab({
        kind: selected,
        palette: objectPalette(colors),
        colors,
        own: ownGroups(selected, colors),
        told: [button('object.altText')],
      });
    // Built once for two places: the gallery in Home and the tab of the table.
    const tableStyles = tableStyleChoices(theme, ownTableStyles);
    // The order here is the order of the tabs: the usual ones first, then those for what is at
    // hand. `opens` is set on copies, since tabs such as `reviewTab` are shared by all ribbons and
    // writing to them would open them everywhere. The last step only adds `opens` to the tab whose
    // id is `opening`, so a format tab keeps what `isNew` gave it.
    ribbon = [
      ...withGroups(
        newRibbon(themeColors(theme), cellStyleChoices(theme, ownStyles), tableStyles, fittingCharts),
        sheetTables,
      ),
      ...(inTable ? [tableTab(tableStyles)] : []),
      ...(inPivot ? pivotTabs(pivotStyleChoices(theme)) : []),
      ...(chart ? [chartTab({ colors, data: ['chart.move'] })] : []),
      ...(diagram ? [diagramTab(colors)] : []),
      ...(hasSparkline ? [sparklineTab(themeColors(theme))] : []),
      ...(frame ? [frameTab(frame.kind, theme)] : []),
      ...(format ? [{ ...format, opens: isNew }] : []),
    ].map(tab => (tab.id === opening ? { ...tab, opens: true } : tab));
    // `opens` is kept along with the tabs, which is why `opening` and `isNew` belong in the key.
    ribbons.set(key, ribbon);
  }
  // An equal key gives back the very same array, so a caller can tell by identity that the ribbon
  // is unchanged.
  return ribbon;
}

/**
 * Adds what a sheet has besides the shared format tab: cropping and changing for a picture, the
 * paint of letters for a shape. Other kinds get an empty list.
 */
function ownGroups(selected: FormatKind, colors: ColorsBySlot): readonly RibbonGroup[] {
  if (selected === 'picture')
    return [
      {
        label: tr('Crop'),
        controls: [large('picture.crop'), cropToMenu(true), button('picture.change', true)],
      },
    ];
  return selected === 'shape' ? [letterPaintGroup(colors)] : [];
}

/**
 * Reads the constant groups and tabs that stand further down, which works only because it is
 * called later. A call while this module is still loading would throw, as those constants have no
 * value by then.
 */
const newRibbon = (
  theme: readonly ColorChoice[],
  styles: readonly Choice[],
  tableStyles: readonly Choice[],
  fittingCharts: Styles['fittingCharts'] = [],
): readonly RibbonTab[] => [
  {
    id: 'home',
    label: tr('Home'),
    groups: [
      clipboardGroup,
      fontGroup(theme),
      alignmentGroup,
      numberGroup,
      styleGroup(styles, tableStyles),
      cellGroup,
      editingGroup,
    ],
  },
  insertTab(fittingCharts),
  pageTab(),
  formulaTab(),
  { id: 'data', label: tr('Data'), groups: dataGroups },
  reviewTab,
  viewTab,
];

/**
 * Each call of `newRibbon` puts in this same object, as it does with the other constant groups, so
 * changing it in place would reach other ribbons, too. A group that depends on the theme has to be
 * a function, as `fontGroup` is.
 */
const clipboardGroup: RibbonGroup = {
  label: tr('Clipboard'),
  controls: [
    large('edit.paste'),
    button('edit.cut'),
    button('edit.copy'),
    button('edit.copyPicture'),
    toggle('format.paint'),
    menu(tr('Paste Special'), 'ClipboardMore', [
      'paste.values',
      'paste.formulas',
      'paste.formats',
      'paste.transposed',
      'paste.links',
      'paste.notes',
      'paste.special',
    ]),
  ],
};

/**
 * A function because both color controls offer the theme's colors. They start with different ones,
 * yellow for the fill and red for the letters, and differ in their entry without a color: a cell
 * can have no fill, while letters fall back to the automatic color.
 */
const fontGroup = (theme: readonly ColorChoice[]): RibbonGroup => ({
  label: tr('Font'),
  rank: 4,
  controls: [
    { kind: 'font', command: 'font.family' },
    { kind: 'size', command: 'font.size' },
    button('font.grow'),
    button('font.shrink'),
    { kind: 'break' },
    toggle('font.bold'),
    toggle('font.italic'),
    toggle('font.underline'),
    toggle('font.strike'),
    menu(tr('Borders'), 'BorderAll', borderCommands),
    { kind: 'color', command: 'cell.fill', theme, none: tr('No Fill'), first: '#FFFF00' },
    { kind: 'color', command: 'font.color', theme, automatic: tr('Automatic'), first: '#FF0000' },
  ],
});

/**
 * The `break` parts the controls: upright place, turning and wrapping stand before it, level
 * place, indents and merging behind it. The ranks in Home are all different, with alignment 1,
 * number 2, editing 3 and font 4, so a new ranked group there has to be fitted into that order.
 */
const alignmentGroup: RibbonGroup = {
  label: tr('Alignment'),
  rank: 1,
  controls: [
    toggle('align.top'),
    toggle('align.middle'),
    toggle('align.bottom'),
    menu(tr('Orientation'), 'TextDirectionRotate90Right', ['align.slant', 'align.turnUp', 'align.turnDown']),
    toggle('align.wrap'),
    { kind: 'break' },
    toggle('align.left'),
    toggle('align.center'),
    toggle('align.right'),
    button('indent.less'),
    button('indent.more'),
    toggle('merge.center'),
    menu(tr('Merge'), 'TableCellsSplit', ['merge.across', 'merge.cells', 'merge.split']),
  ],
};

/**
 * The values in the list are the codes from `usualNumberFormats`, with `customFormat` as the last
 * entry, so another usual format needs no change here.
 */
const numberGroup: RibbonGroup = {
  label: tr('Number'),
  rank: 2,
  controls: [
    { kind: 'choice', command: 'number.format', choices: numberChoices, width: 130, isOfOne: true },
    { kind: 'break' },
    button('number.currency'),
    button('number.percent'),
    button('number.comma'),
    button('number.more'),
    button('number.fewer'),
  ],
};

/**
 * Both galleries get choices made from the theme and the workbook's own styles, which is why both
 * kinds of own styles are in the key. Only the cell styles bring commands for a tile, in
 * `tileMenu`, and a further one in `more`.
 */
const styleGroup = (styles: readonly Choice[], tableStyles: readonly Choice[]): RibbonGroup => ({
  label: tr('Styles'),
  controls: [
    menu(tr('Conditional Formats'), 'TableCellEdit', ruleMenu, true),
    {
      kind: 'gallery',
      command: 'table.style',
      choices: tableStyles,
      button: tr('Format as Table'),
      large: true,
    },
    {
      kind: 'gallery',
      command: 'cell.style',
      choices: styles,
      button: tr('Cell Styles'),
      large: true,
      tileMenu: ['cell.modifyStyle', 'cell.duplicateStyle', 'cell.deleteStyle'],
      more: ['cell.newStyle'],
    },
  ],
});

/**
 * The menus mix cells, rows, columns and whole sheets. `sheet.add` stands in the Insert tab as
 * well, and `cell.newStyle` in the gallery of cell styles; the shared name makes both places run
 * the same command.
 */
const cellGroup: RibbonGroup = {
  label: tr('Cells'),
  controls: [
    menu(
      tr('Insert'),
      'TableAdd',
      [
        'cells.insertDown',
        'cells.insertRight',
        'rows.insert',
        'columns.insert',
        'sheet.add',
        'sheet.addMacro',
      ],
      true,
    ),
    menu(
      tr('Delete'),
      'TableDismiss',
      ['cells.deleteUp', 'cells.deleteLeft', 'rows.delete', 'columns.delete', 'sheet.delete'],
      true,
    ),
    menu(
      tr('Format'),
      'TableSettings',
      [
        'cell.format',
        'cell.newStyle',
        'cell.updateStyle',
        'rows.size',
        'rows.fit',
        'columns.size',
        'columns.fit',
        'columns.defaultSize',
        'rows.hide',
        'columns.hide',
        'rows.show',
        'columns.show',
        'sheet.rename',
        'sheet.copy',
        'sheet.move',
        'sheet.hide',
        'sheet.unhide',
      ],
      true,
    ),
  ],
};

/**
 * An entry is no more than a name, so a new one needs a command of that name to be defined
 * elsewhere. `formula.sum` also leads the AutoSum menu of the Formulas tab.
 */
const editingGroup: RibbonGroup = {
  label: tr('Editing'),
  rank: 3,
  controls: [
    button('formula.sum', true),
    named(tr('Clear'), 'Eraser', [
      'clear.all',
      'clear.formats',
      'clear.contents',
      'clear.notes',
      'clear.links',
      'clear.linksAndLook',
    ]),
    { kind: 'break' },
    named(tr('Fill ¦cells'), 'ArrowDown', [
      'fill.down',
      'fill.right',
      'fill.up',
      'fill.left',
      'fill.series',
      'fill.flash',
      'fill.justify',
    ]),
    named(tr('Sort & Filter'), 'Filter', [
      'data.ascending',
      'data.descending',
      'data.sort',
      'data.filter',
      'data.clearFilter',
      'data.filterAgain',
    ]),
    button('edit.find', true),
    named(tr('Select'), 'SelectAllOn', [
      'edit.goTo',
      'select.special',
      'select.blanks',
      'select.constants',
      'select.formulas',
      'select.notes',
      'select.visible',
    ]),
  ],
};

/**
 * A function because the chart control depends on `fittingCharts`. The shapes and the diagram
 * control are made with each new ribbon, too, and not when the module loads.
 */
const insertTab = (fittingCharts: Styles['fittingCharts']): RibbonTab => ({
  id: 'insert',
  label: tr('Insert'),
  groups: [
    { label: tr('Sheets'), controls: [large('sheet.add')] },
    { label: tr('Tables'), controls: [large('pivot.create'), large('table.create')] },
    {
      label: tr('Illustrations'),
      controls: [
        large('insert.picture'),
        large('insert.textBox'),
        { kind: 'gallery', command: 'insert.shape', choices: shapeChoices(), smallTiles: true },
        insertDiagramControl(),
      ],
    },
    {
      label: tr('Charts'),
      controls: [insertChartControl(fittingCharts), large('pivot.chart'), sparklineMenu],
    },
    { label: tr('Links'), controls: [large('insert.link')] },
    { label: tr('Symbols'), controls: insertEquationControls },
    { label: tr('Cell Controls'), controls: [large('cells.checkbox')] },
  ],
});

/**
 * Not a constant, because `functionLists` reads the formula language at the time of the call.
 * After a change of language the key differs, and the lists are built anew.
 */
const formulaTab = (): RibbonTab => ({
  id: 'formulas',
  label: tr('Formulas'),
  groups: [
    {
      label: tr('Functions'),
      controls: [
        large('formula.insert'),
        menu(
          tr('AutoSum'),
          'Autosum',
          ['formula.sum', 'formula.average', 'formula.count', 'formula.max', 'formula.min'],
          true,
        ),
        ...functionLists(),
      ],
    },
    ...formulaGroups,
  ],
});

/**
 * These are toggles and not buttons, since a pane or the correction while typing is either on or
 * off.
 */
const reviewTab: RibbonTab = {
  id: 'review',
  label: tr('Review'),
  groups: [
    {
      label: tr('Proofing'),
      rank: 4,
      controls: [
        { kind: 'toggle', command: 'pane.spelling', large: true },
        { kind: 'toggle', command: 'pane.accessibility', large: true },
        toggle('typing.correct', true),
        toggle('pane.synonyms', true),
      ],
    },
    ...noteGroups,
  ],
};

/**
 * What lasts is a toggle here, such as the views, the parts that are shown and the frozen panes.
 * The zoom commands are plain buttons, as each acts once.
 */
const viewTab: RibbonTab = {
  id: 'view',
  label: tr('View'),
  groups: [
    {
      label: tr('Workbook Views'),
      controls: [
        { kind: 'toggle', command: 'view.normal', large: true },
        { kind: 'toggle', command: 'view.pageLayout', large: true },
        { kind: 'toggle', command: 'view.pageBreakPreview', large: true },
      ],
    },
    {
      label: tr('Show'),
      controls: [
        toggle('view.gridlines', true),
        toggle('view.headings', true),
        toggle('view.objects', true),
        toggle('view.rightToLeft', true),
      ],
    },
    {
      label: tr('Zoom'),
      controls: [
        large('view.zoomIn'),
        button('view.zoomOut', true),
        button('view.zoomSelection', true),
        button('view.zoomActual', true),
      ],
    },
    {
      label: tr('Window'),
      controls: [
        { kind: 'toggle', command: 'freeze.panes', large: true },
        button('freeze.row', true),
        button('freeze.column', true),
        button('window.split', true),
      ],
    },
  ],
};
