// The ribbon of Word documents.

import { rememberedPairs } from '#core/lists/remembered.ts';
import type { ListedStyle } from '#docx/edit/styles/style-list.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { pictureTheme } from '#docx/read/drawings/picture-theme.ts';
import { insertChartControl } from '#pages/charts/chart-tab.ts';
import { withGroups } from '#pages/shared/commands/places.ts';
import type { Choice, ColorChoice, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, named, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import {
  clipboardGroup,
  editingGroup,
  fontControls,
  fontSwitches,
} from '#pages/shared/commands/usual-groups.ts';
import { insertDiagramControl } from '#pages/shared/diagrams/diagram-tab.ts';
import { symbolChoices } from '#pages/shared/dialogs/symbol-choices.ts';
import { insertEquationControls } from '#pages/shared/equations/equation-tab.ts';
import { shapeChoices } from '#pages/shared/objects/shape-gallery.ts';
import { themeGroup } from '#pages/shared/themes/theme-commands.ts';
import {
  pageNumberCommands,
  readyCommands,
  watermarkCommands,
} from '#pages/word/commands/header-commands.ts';
import {
  breakCommands,
  columnCommands,
  hyphenationCommands,
  lineNumberCommands,
  marginCommands,
  paperCommands,
} from '#pages/word/commands/layout-commands.ts';
import { dateMenu } from '#pages/word/commands/reference-commands.ts';
import { referencesTab } from '#pages/word/commands/references/references-tab.ts';
import { reviewTab } from '#pages/word/commands/review/review-tab.ts';
import { paragraphBorderCommands } from '#pages/word/commands/text/border-commands.ts';
import { dropCapCommands } from '#pages/word/commands/text/capital-commands.ts';
import { textEffectCommands } from '#pages/word/commands/text/character-commands.ts';
import { highlightColors } from '#pages/word/commands/text/highlight-colors.ts';
import {
  bulletCommands,
  levelCommands,
  numberCommands,
  outlineCommands,
} from '#pages/word/commands/text/list-commands.ts';
import { spacingCommands } from '#pages/word/commands/text/paragraph-commands.ts';
import { specialMenu } from '#pages/word/commands/text/symbol-commands.ts';
import { shadingCommands } from '#pages/word/commands/view-commands.ts';
import { wordTables } from '#pages/word/commands/word-commands.ts';
import { mailingsTab } from '#pages/word/mailings/mailings-tab.ts';
import { shownStyles } from '#pages/word/styles/shown-styles.ts';
import { styleTile } from '#pages/word/styles/style-tile.ts';
import { tr } from '#types/tr.ts';
import { contextTabs, type RibbonContext } from './context-tabs.ts';
import { themeColors } from './theme-colors.ts';

/** The same ribbon for the same styles and the same kind of selection. */
export function wordRibbon(
  model: WordDocumentModel,
  context: ReadonlySet<RibbonContext>,
): readonly RibbonTab[] {
  // The set is spread and joined into one string, because two sets with the same members are still
  // different objects, while two equal strings count as the same. Members a and b give "a,b" and
  // an empty set gives an empty string. The order in which members were added shows in the string,
  // so "b,a" is another kind of selection than "a,b".
  return ribbonFor(shownStyles(model), [...context].join(), model, context);
}

/**
 * The body never reads `_selection`: the string only tells one kind of selection from another,
 * while `context` brings the same names as a set for contextTabs. Whoever lets the body depend on
 * something new should see to it that the styles or that string differ when it does, or a ribbon
 * built earlier could be shown for it.
 */
const ribbonFor = rememberedPairs(
  (
    styles: readonly ListedStyle[],
    _selection: string,
    model: WordDocumentModel,
    context: ReadonlySet<RibbonContext>,
  ): readonly RibbonTab[] => {
    // Worked out once and handed to the standing tabs and the context tabs alike, so that their
    // color pickers offer the same theme colors.
    const theme = themeColors(model);
    // Standing tabs come first and context tabs behind them, so the places of the standing ones
    // don't shift when the selection changes. Only the standing tabs go through withGroups with
    // wordTables; context tabs are added as contextTabs returns them. That call takes colors
    // twice: `theme` as choices for pickers, and the colors that pictureTheme reads from the
    // package.
    return [
      ...withGroups(newRibbon(styles, theme), wordTables),
      ...contextTabs(context, theme, pictureTheme(model.package).colors, model),
    ];
  },
);

/**
 * Handed to the style gallery as the menu of its tiles. Both commands are also in the Styles menu
 * beside the gallery, so a renamed command has to be changed in both places.
 */
const styleMenu = ['style.update', 'style.modify'];

/**
 * Tabs that need the styles or the theme are functions and are built anew here; layoutTab and
 * viewTab are constants that every call puts in again. Those two are declared further down, which
 * works because this body runs only when a ribbon is asked for. Calling it while the module is
 * still loading would fail on them.
 */
function newRibbon(styles: readonly ListedStyle[], theme: readonly ColorChoice[]): readonly RibbonTab[] {
  // The order of this list is the order in which the tabs are handed on. Developer has no groups
  // of its own at this point, but goes through withGroups in ribbonFor like the rest.
  return [
    homeTab(styles, theme),
    insertTab(),
    designTab(theme),
    layoutTab,
    referencesTab,
    mailingsTab,
    reviewTab,
    viewTab,
    { id: 'developer', label: tr('Developer'), groups: [] },
  ];
}

/** The styles that are meant to be at hand, then all others that the document brings along. */
function styleTiles(styles: readonly ListedStyle[]): readonly Choice[] {
  // A style needs all three to be taken here: a stored character style that isn't quick gets no
  // tile, nor does a paragraph style that isn't stored. Leaving out the quick ones keeps them from
  // appearing twice, as they are put in front in the next step.
  const others = styles.filter(({ quick, stored, type }) => stored && !quick && type === 'paragraph');
  // Quick styles are taken whatever their type and whether stored or not. Both parts keep the
  // order of the list: quick A, stored paragraph style B and quick C become A, C, B. As styleTile
  // is passed straight to map, it is also called with the index and the array, so an optional
  // second parameter added to it would receive the index.
  return [...styles.filter(({ quick }) => quick), ...others].map(styleTile);
}

/**
 * The styles fill only the gallery, and the theme goes to the pickers for font color and paragraph
 * shading; highlighting is held to highlightColors instead, and its first color is a name rather
 * than a hex value. In the clipboard group `controls` has to stand behind the spread: the other
 * way round, the shared list would win and Paste Special would be lost. The spread also makes a
 * new object, so the shared clipboardGroup stays as it is for others who use it.
 */
const homeTab = (styles: readonly ListedStyle[], theme: readonly ColorChoice[]): RibbonTab => ({
  id: 'home',
  label: tr('Home'),
  groups: [
    {
      ...clipboardGroup,
      controls: [
        ...clipboardGroup.controls,
        menu(tr('Paste Special'), 'ClipboardMore', [
          'edit.pasteMerged',
          'edit.pasteText',
          '',
          'edit.pasteLink',
          'edit.pasteWorksheet',
        ]),
      ],
    },
    {
      label: tr('Font'),
      rank: 4,
      controls: [
        ...fontControls,
        button('font.dialog'),
        rows,
        ...fontSwitches,
        menu(tr('Text Effects'), 'TextEffects', textEffectCommands),
        {
          kind: 'color',
          command: 'font.highlight',
          only: highlightColors,
          none: tr('No Color'),
          first: 'yellow',
        },
        { kind: 'color', command: 'font.color', theme, automatic: tr('Automatic'), first: '#FF0000' },
      ],
    },
    {
      label: tr('Paragraph'),
      rank: 3,
      controls: [
        toggle('list.bullet'),
        toggle('list.number'),
        menu(tr('Bullet Library'), 'TextBulletListSquare', bulletCommands),
        menu(tr('Numbering Library'), 'NumberSymbol', numberCommands),
        menu(tr('Multilevel List'), 'TextBulletListTree', outlineCommands),
        menu(tr('List Level'), 'Steps', levelCommands),
        button('indent.less'),
        button('indent.more'),
        toggle('view.marks'),
        button('paragraph.dialog'),
        rows,
        toggle('align.left'),
        toggle('align.center'),
        toggle('align.right'),
        toggle('align.justify'),
        menu(tr('Text Direction'), 'TextParagraphDirection', ['text.ltr', 'text.rtl']),
        menu(tr('Line and Paragraph Spacing'), 'TextLineSpacing', spacingCommands),
        { kind: 'color', command: 'paragraph.shading', theme, none: tr('No Color'), first: '#FFFF00' },
        menu(tr('Borders'), 'BorderOutside', paragraphBorderCommands),
      ],
    },
    {
      label: tr('Styles'),
      rank: 2,
      controls: [
        { kind: 'gallery', command: 'style.apply', choices: styleTiles(styles), tileMenu: styleMenu },
        menu(tr('Styles'), 'TextEffects', [
          'pane.styles',
          'pane.reveal',
          '',
          'style.create',
          'style.modify',
          'style.update',
          'font.plain',
        ]),
      ],
    },
    editingGroup,
  ],
});

/**
 * Takes nothing from the document, yet is a function: the shapes, the chart and diagram controls
 * and the ready headers and footers come from calls, which run when a ribbon is built and not
 * while modules load. Symbols and equation controls are finished values and are only put in.
 * Header and Footer share readyCommands and differ in the side they pass.
 */
const insertTab = (): RibbonTab => ({
  id: 'insert',
  label: tr('Insert'),
  groups: [
    { label: tr('Pages'), controls: [large('break.page')] },
    {
      label: tr('Tables'),
      controls: [
        { kind: 'tableSize', command: 'insert.table', large: true },
        button('insert.tableDialog', true),
        rows,
        button('table.fromText', true),
      ],
    },
    { label: tr('Images'), rank: 1, controls: [large('insert.picture')] },
    { label: tr('Charts'), controls: [insertChartControl()] },
    {
      label: tr('Illustrations'),
      rank: 1,
      controls: [
        {
          kind: 'gallery',
          command: 'insert.shape',
          choices: shapeChoices(),
          button: tr('Shapes'),
          large: true,
          smallTiles: true,
        },
        insertDiagramControl(),
        large('insert.textBox'),
      ],
    },
    {
      label: tr('Links'),
      rank: 2,
      controls: [large('insert.link'), button('bookmark.open', true), button('reference.cross', true)],
    },
    {
      label: tr('Text'),
      rank: 1,
      controls: [
        menu(tr('Date & Time'), 'CalendarLtr', dateMenu, true),
        large('insert.file'),
        button('field.insert', true),
        menu(tr('Drop Cap'), 'TextPositionTopBottom', dropCapCommands),
        button('pane.links'),
      ],
    },
    {
      label: tr('Symbols'),
      controls: [
        ...insertEquationControls,
        {
          kind: 'gallery',
          command: 'insert.symbol',
          choices: symbolChoices,
          button: tr('Symbol'),
          large: true,
          smallTiles: true,
          more: ['symbol.more'],
        },
        menu(tr('Special Characters'), 'TextPeriodAsterisk', specialMenu, true),
      ],
    },
    {
      label: tr('Header & Footer'),
      rank: 1,
      controls: [
        menu(tr('Header'), 'DocumentHeader', readyCommands('header'), true),
        menu(tr('Footer'), 'DocumentFooter', readyCommands('footer'), true),
        menu(tr('Page Number'), 'DocumentPageNumber', pageNumberCommands, true),
      ],
    },
  ],
});

/**
 * A function because the page color picker offers the colors of the document's theme; themeGroup
 * and the watermark commands are the same for all documents.
 */
const designTab = (theme: readonly ColorChoice[]): RibbonTab => ({
  id: 'design',
  label: tr('Design'),
  groups: [
    themeGroup,
    {
      label: tr('Page Background'),
      controls: [
        menu(tr('Watermark'), 'TextEffects', watermarkCommands, true),
        large('page.borders'),
        { kind: 'color', command: 'page.color', theme, none: tr('No Color'), first: '#FFF9E5' },
      ],
    },
  ],
});

/**
 * Built once when the module loads, since nothing in it depends on the document or the selection.
 * Each new ribbon starts from this same object, so it must not be changed in place. The paragraph
 * dialog is on the Home tab too, under the same command.
 */
const layoutTab: RibbonTab = {
  id: 'layout',
  label: tr('Layout'),
  groups: [
    {
      label: tr('Page Setup'),
      controls: [
        menu(tr('Margins'), 'DocumentMargins', marginCommands, true),
        menu(tr('Orientation'), 'DocumentLandscape', ['page.portrait', 'page.landscape'], true),
        menu(tr('Size'), 'DocumentOnePage', paperCommands, true),
        menu(tr('Columns'), 'ColumnDoubleCompare', columnCommands, true),
        menu(tr('Breaks'), 'DocumentPageBreak', breakCommands, true),
        named(tr('Line Numbers'), 'TextNumberListLtr', lineNumberCommands),
        rows,
        named(tr('Hyphenation'), 'TextWholeWord', hyphenationCommands),
        button('page.setup', true),
      ],
    },
    {
      label: tr('Paragraph'),
      controls: [
        large('paragraph.dialog'),
        toggle('paragraph.keepNext', true),
        rows,
        toggle('paragraph.pageBreakBefore', true),
        rows,
        button('paragraph.tabs', true),
        button('paragraph.reset', true),
      ],
    },
  ],
};

/**
 * A constant for the same reason as layoutTab. It holds command names and no state: whether marks
 * or field codes are showing isn't kept here. The switch for marks names the same command as the
 * one on the Home tab, so both stand for one setting.
 */
const viewTab: RibbonTab = {
  id: 'view',
  label: tr('View'),
  groups: [
    {
      label: tr('Show'),
      controls: [
        toggle('view.marks', true),
        toggle('view.hiddenText', true),
        button('object.showAll', true),
        rows,
        toggle('view.fieldCodes', true),
        menu(tr('Field Shading'), 'ColorBackground', shadingCommands),
      ],
    },
    {
      label: tr('Zoom'),
      controls: [
        large('view.zoomIn'),
        button('view.zoomOut', true),
        button('view.pageWidth', true),
        rows,
        button('view.zoomActual', true),
        button('view.wholePage', true),
      ],
    },
  ],
};
