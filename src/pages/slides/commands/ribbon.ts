// The ribbon of presentations.
import { chartTab, insertChartControl } from '#pages/charts/chart-tab.ts';
import { withGroups } from '#pages/shared/commands/places.ts';
import type { Choice, RibbonControl, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import {
  clipboardGroup,
  editingGroup,
  fontControls,
  fontSwitches,
} from '#pages/shared/commands/usual-groups.ts';
import { commentGroup } from '#pages/shared/comments/comment-commands.ts';
import { diagramTab, insertDiagramControl } from '#pages/shared/diagrams/diagram-tab.ts';
import { equationTab, insertEquationControls } from '#pages/shared/equations/equation-tab.ts';
import {
  alignCommands,
  groupCommands,
  orderCommands,
} from '#pages/shared/objects/commands/arrange-commands.ts';
import type { FormatKind } from '#pages/shared/objects/format-tab.ts';
import { shapeChoices } from '#pages/shared/objects/shape-gallery.ts';
import { objectPalette } from '#pages/shared/objects/theme-colors.ts';
import { themeChoices } from '#pages/shared/themes/offered-themes.ts';
import { themeControls } from '#pages/shared/themes/theme-commands.ts';
import { animationTab } from '#pages/slides/animations/animation-tab.ts';
import { penTab } from '#pages/slides/ink/pen-commands.ts';
import { insertWordArtControl } from '#pages/slides/letters/letter-group.ts';
import { masterTab } from '#pages/slides/masters/master-tab.ts';
import { transitionTab } from '#pages/slides/transitions/transition-tab.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import { tr } from '#types/tr.ts';
import { slideTables } from './all-commands.ts';
import { backgroundStyleChoices } from './deck/background-styles.ts';
import { sizeMenu, themeTileMenu } from './deck/design-commands.ts';
import { sectionMenu } from './deck/section-commands.ts';
import { variantsOf } from './deck/theme-variants.ts';
import { shapeTab } from './shapes/shape-tab.ts';
import { tableTab } from './tables/table-tab.ts';
import { bulletCommands, numberCommands, spacingCommands } from './text/paragraph-commands.ts';

/**
 * Tables stand apart from the other kinds because contextTabs gives them a tab of their own in
 * place of the shape tab.
 */
export type SelectedKind = FormatKind | 'table';

/** What the ribbon shows of the deck and the selection. */
export interface RibbonState {
  /**
   * Compared by identity in slideRibbon: an equal but newly made theme builds the ribbon anew.
   */
  readonly theme: SlideTheme;
  /** What lies behind the slide stays with any theme. */
  readonly hasFixedGround: boolean;
  /**
   * Also compared by identity, so a caller that makes a new array each time gets no use from the
   * remembered ribbon. Both layout galleries of the Home tab offer these choices.
   */
  readonly layouts: readonly Choice[];
  /**
   * Undefined adds neither a table, a chart nor a shape tab; the tabs for equations, diagrams and
   * clips depend on their own fields.
   */
  readonly selected: SelectedKind | undefined;
  /** What is selected was just put in. */
  readonly isNew: boolean;
  /**
   * Puts the tab for masters in front of Home.
   */
  readonly inMasters: boolean;
  /** How the slide in front comes onto the screen. */
  readonly transition: string;
  /** Whether films or sounds are selected. */
  readonly hasClips: boolean;
  /** Among what is selected is a drawing, whose colors can be changed. */
  readonly hasDrawing: boolean;
  /**
   * False shows no equation tab; 'new' and 'known' both show it and differ only in the flag that
   * equationTab receives.
   */
  readonly inEquation: false | 'new' | 'known';
  readonly inDiagram: boolean;
  /** The effect of what is selected. */
  readonly animation: string;
  /** Whether effects on letters mean anything for it. */
  readonly hasText: boolean;
}

/**
 * Remembers a single ribbon for the whole module. Callers that alternate between two states
 * replace each other's entry and build the tabs each time.
 */
let last: { readonly state: RibbonState; readonly tabs: readonly RibbonTab[] } | undefined;

/** The same ribbon for the same state. */
export function slideRibbon(state: RibbonState): readonly RibbonTab[] {
  // Undefined until the first ribbon was built.
  const known = last?.state;
  // Every field of RibbonState has to be compared here; one that is added there but not here would
  // leave old tabs standing after it changes. Without a known state the first comparison already
  // fails, since a state has a theme, so the later lines can read known without a question mark.
  const isSame =
    known?.theme === state.theme &&
    known.hasFixedGround === state.hasFixedGround &&
    known.layouts === state.layouts &&
    known.selected === state.selected &&
    known.isNew === state.isNew &&
    known.inMasters === state.inMasters &&
    known.transition === state.transition &&
    known.hasClips === state.hasClips &&
    known.hasDrawing === state.hasDrawing &&
    known.inEquation === state.inEquation &&
    known.inDiagram === state.inDiagram &&
    known.animation === state.animation &&
    known.hasText === state.hasText;
  // State and tabs are replaced together, so the remembered tabs belong to the remembered state.
  // The command tables are merged in here, once per build and not at each call.
  if (!isSame) last = { state, tabs: withGroups(newRibbon(state), slideTables) };
  // Surely set: either the comparison matched a remembered state or the line above has just
  // assigned one.
  return last!.tabs;
}

/**
 * The order of the list is the order of the tabs: masters in front if they are open, then the
 * fixed sequence, and what belongs to the selection at the end.
 */
function newRibbon(state: RibbonState): readonly RibbonTab[] {
  const { theme, layouts, inMasters, transition, animation, hasText } = state;
  // One maker of color controls is shared by all tabs that need it, so they offer the same
  // palette.
  const color = colorControls(theme);
  return [
    ...(inMasters ? [masterTab] : []),
    homeTab(layouts, color),
    insertTab(theme),
    penTab(),
    designTab(state, color),
    transitionTab(transition),
    animationTab(animation, hasText),
    showTab,
    reviewTab(),
    viewTab,
    ...contextTabs(state, color),
  ];
}

/**
 * `first` is the color a control starts with, either a fixed value such as '#FFFF00' or a name in
 * the theme such as 'theme:accent1'. `none` is the label for having no color; without it the
 * control offers no such choice.
 */
type ColorControl = (command: string, first: string, none?: string) => RibbonControl;

/** They offer the colors of the theme. */
function colorControls(theme: SlideTheme): ColorControl {
  // Worked out once per ribbon and held by the returned function, so each control refers to the
  // same palette object.
  const palette = objectPalette(theme.colors);
  return (command, first, none) => ({
    kind: 'color',
    command,
    theme: palette,
    first,
    ...(none && { none }),
  });
}

/**
 * A function because the layouts and the theme colors vary with the deck. The same layouts feed
 * two galleries, one for slide.layout and one for slide.newFrom. The ranks run from 4 for the font
 * down to 1 for drawing.
 */
const homeTab = (layouts: readonly Choice[], color: ColorControl): RibbonTab => ({
  id: 'home',
  label: tr('Home'),
  groups: [
    clipboardGroup,
    {
      label: tr('Slides'),
      rank: 3,
      controls: [
        large('slide.new'),
        { kind: 'gallery', command: 'slide.layout', choices: layouts, button: tr('Layout') },
        button('slide.reset'),
        menu(tr('Section'), 'SlideTextMultiple', ['section.add', ...sectionMenu.filter(Boolean)]),
        button('slide.duplicate'),
        rows,
        { kind: 'gallery', command: 'slide.newFrom', choices: layouts, button: tr('From Layout') },
        toggle('slide.hide'),
        button('slide.delete'),
      ],
    },
    {
      label: tr('Font'),
      rank: 4,
      controls: [
        ...fontControls,
        rows,
        ...fontSwitches,
        color('font.highlight', '#FFFF00', tr('No Color')),
        color('font.color', '#FF0000'),
      ],
    },
    {
      label: tr('Paragraph'),
      rank: 2,
      controls: [
        toggle('list.bullet'),
        menu(tr('Bullets'), 'TextBulletListSquare', bulletCommands),
        toggle('list.number'),
        menu(tr('Numbering'), 'TextNumberFormat', numberCommands),
        button('list.promote'),
        button('list.demote'),
        menu(tr('Line Spacing'), 'TextLineSpacing', [...spacingCommands, 'paragraph.dialog']),
        rows,
        toggle('align.left'),
        toggle('align.center'),
        toggle('align.right'),
        toggle('align.justify'),
        menu(tr('Align Text'), 'AlignCenterVertical', ['anchor.top', 'anchor.middle', 'anchor.bottom']),
        menu(tr('Columns'), 'TextColumnTwo', ['columns.1', 'columns.2', 'columns.3']),
        menu(tr('Text Direction'), 'TextDirectionVertical', [
          'direction.horz',
          'direction.vert',
          'direction.vert270',
          'direction.wordArtVert',
          '',
          'text.ltr',
          'text.rtl',
        ]),
      ],
    },
    { label: tr('Drawing'), rank: 1, controls: drawingControls(color) },
    editingGroup,
  ],
});

/**
 * Fill and outline start with names in the theme, so these defaults follow a change of theme,
 * unlike the fixed yellow and red of the font controls. Both have a label for no color.
 */
const drawingControls = (color: ColorControl): readonly RibbonControl[] => [
  { kind: 'gallery', command: 'insert.shape', choices: shapeChoices(), smallTiles: true },
  menu(tr('Arrange'), 'PositionForward', [...orderCommands, ...groupCommands], true),
  menu(tr('Align'), 'AlignLeft', alignCommands, true),
  color('shape.fill', 'theme:accent1', tr('No Fill')),
  rows,
  color('shape.outline', 'theme:dk1', tr('No Outline')),
];

/**
 * Needs the theme only for the colors of the word art control. Several commands also stand on
 * Home, such as slide.new and insert.shape; the shared id makes them the same command in both
 * places.
 */
const insertTab = (theme: SlideTheme): RibbonTab => ({
  id: 'insert',
  label: tr('Insert'),
  groups: [
    {
      label: tr('Slides'),
      controls: [large('slide.new'), { kind: 'toggle', command: 'pane.reuse', large: true }],
    },
    {
      label: tr('Tables'),
      rank: 2,
      controls: [{ kind: 'tableSize', command: 'insert.table', large: true }],
    },
    { label: tr('Images'), rank: 2, controls: [large('insert.picture')] },
    { label: tr('Charts'), controls: [insertChartControl()] },
    {
      label: tr('Illustrations'),
      rank: 2,
      controls: [
        { kind: 'gallery', command: 'insert.shape', choices: shapeChoices(), smallTiles: true },
        insertDiagramControl(),
      ],
    },
    {
      label: tr('Links'),
      controls: [large('insert.link'), button('insert.hoverLink'), button('pane.links')],
    },
    {
      label: tr('Text'),
      rank: 2,
      controls: [large('insert.textBox'), large('insert.footer'), insertWordArtControl(theme.colors)],
    },
    { label: tr('Symbols'), rank: 1, controls: insertEquationControls },
  ],
});

/**
 * Takes the whole state because the variants depend on the family of the theme and on whether the
 * ground is fixed. Of its two color controls only slide.background can be set to no color;
 * slide.recolor is given no label for that and so has no such choice.
 */
const designTab = ({ theme, hasFixedGround }: RibbonState, color: ColorControl): RibbonTab => ({
  id: 'design',
  label: tr('Design'),
  groups: [
    {
      label: tr('Themes'),
      controls: [
        { kind: 'gallery', command: 'design.theme', choices: themeChoices, tileMenu: themeTileMenu },
        {
          kind: 'gallery',
          command: 'design.variant',
          choices: variantsOf(theme.family, hasFixedGround),
          button: tr('Variants'),
        },
        ...themeControls,
        button('font.replace', true),
      ],
    },
    { label: tr('Customize'), controls: [menu(tr('Slide Size'), 'SlideSize', sizeMenu, true)] },
    {
      label: tr('Background'),
      controls: [
        { kind: 'toggle', command: 'pane.background', large: true },
        {
          kind: 'gallery',
          command: 'slide.backgroundStyle',
          choices: backgroundStyleChoices(theme),
          button: tr('Background Styles'),
        },
        color('slide.background', '#FFFFFF', tr('No Color')),
        color('slide.recolor', 'theme:accent1'),
        toggle('slide.graphics', true),
        rows,
        button('slide.fixColors', true),
        button('slide.resetColors', true),
      ],
    },
  ],
});

/**
 * A constant, built once when the module loads, because nothing in it depends on the state. The
 * same slide.hide that Home has as a small toggle is a large one here.
 */
const showTab: RibbonTab = {
  id: 'show',
  label: tr('Slide Show'),
  groups: [
    {
      label: tr('Start Slide Show'),
      controls: [large('show.start'), large('show.current'), large('show.presenter'), large('show.custom')],
    },
    {
      label: tr('Set Up'),
      controls: [large('show.setUp'), { kind: 'toggle', command: 'slide.hide', large: true }],
    },
  ],
};

/**
 * Takes no state, yet is a function: its groups, with the one from commentGroup, are made afresh
 * whenever slideRibbon finds a changed state.
 */
const reviewTab = (): RibbonTab => ({
  id: 'review',
  label: tr('Review'),
  groups: [
    {
      label: tr('Proofing'),
      rank: 4,
      controls: [
        { kind: 'toggle', command: 'pane.spelling', large: true },
        toggle('typing.correct', true),
        rows,
        button('review.language', true),
        toggle('pane.synonyms', true),
      ],
    },
    commentGroup(),
    { label: tr('Compare'), controls: [{ kind: 'toggle', command: 'pane.revisions', large: true }] },
  ],
});

/**
 * Constant like the show tab. What is pressed is not part of it: the toggles name only their
 * commands, so switching a view does not by itself call for a new ribbon.
 */
const viewTab: RibbonTab = {
  id: 'view',
  label: tr('View'),
  groups: [
    {
      label: tr('Presentation Views'),
      controls: [
        { kind: 'toggle', command: 'view.normal', large: true },
        { kind: 'toggle', command: 'view.sorter', large: true },
        { kind: 'toggle', command: 'view.masters', large: true },
      ],
    },
    {
      label: tr('Show'),
      controls: [
        toggle('view.rulers', true),
        toggle('view.gridlines', true),
        toggle('view.guides', true),
        menu(tr('Edit Guides'), 'AddSquare', ['guide.vertical', 'guide.horizontal', '', 'guide.clear']),
        { kind: 'toggle', command: 'view.notes', large: true },
        { kind: 'toggle', command: 'view.fit', large: true },
        { kind: 'toggle', command: 'pane.selection', large: true },
      ],
    },
    {
      label: tr('Slides'),
      controls: [button('slide.previous', true), rows, button('slide.next', true)],
    },
    { label: tr('Output'), controls: [large('file.export'), large('file.print')] },
  ],
};

/** Those for what is selected. */
function contextTabs(
  { theme, selected, isNew, hasDrawing, hasClips, inEquation, inDiagram }: RibbonState,
  color: ColorControl,
): readonly RibbonTab[] {
  // The conditions are independent, so several tabs can stand together: a chart brings the chart
  // tab and the shape tab, and an equation inside a shape adds its own.
  const tabs: RibbonTab[] = [];
  // `opens` is laid over the finished tab, so a table that was just put in carries true and one
  // that was selected later carries false.
  if (selected === 'table') tabs.push({ ...tableTab(color, theme), opens: isNew });
  // Only the tab for charts gets ids of data commands, which belong to this kind of document and
  // are handed to the shared tab from here.
  if (selected === 'chart')
    tabs.push(chartTab({ colors: theme.colors, data: ['chart.data', 'chart.refresh'] }));
  if (inDiagram) tabs.push(diagramTab(theme.colors, true));
  // Meant for every kind but tables, charts included, which is why it is no else branch of the
  // chart tab. `opens` follows the same rule as for tables.
  if (selected && selected !== 'table')
    tabs.push({ ...shapeTab(selected, theme, objectPalette(theme.colors), hasDrawing), opens: isNew });
  // The shared tab takes a plain yes or no, so 'known' becomes false here while the tab still
  // appears.
  if (inEquation) tabs.push(equationTab(inEquation === 'new'));
  // What it holds stands with its commands.
  if (hasClips) tabs.push({ id: 'playback', label: tr('Playback'), contextual: true, groups: [] });
  return tabs;
}
