// All that can be done in a presentation, for menu, ribbon and keys.

import { chartTables } from '#pages/charts/chart-commands.ts';
import { selectDataTable } from '#pages/charts/data/select-data.tsx';
import { outputCommands } from '#pages/output/document-output.ts';
import { pictureCommands } from '#pages/output/pictures/pages-as-pictures.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import { type CommandTable, tableFor, tablesFor } from '#pages/shared/commands/command-table.ts';
import { editCommands, painterCommands } from '#pages/shared/commands/edit-commands.ts';
import { fontCommands, letterCommands } from '#pages/shared/commands/font-commands.ts';
import { alignCommands, alignKeys, listCommands } from '#pages/shared/commands/paragraph-commands.ts';
import { menuLines } from '#pages/shared/commands/places.ts';
import { resting } from '#pages/shared/commands/shown-command.ts';
import { tableLineCommands, tablePartCommands } from '#pages/shared/commands/table-commands.ts';
import { commentCommands } from '#pages/shared/comments/comment-commands.ts';
import { diagramTables } from '#pages/shared/diagrams/diagram-commands.ts';
import { paneCommands } from '#pages/shared/editor/side-panes.ts';
import { insertEquationCommands, openEquationCommands } from '#pages/shared/equations/equation-commands.ts';
import { linkUpdateCommands } from '#pages/shared/links/link-commands.ts';
import { altTextTable } from '#pages/shared/objects/commands/alt-text.ts';
import { letterPaintTable } from '#pages/shared/objects/commands/letter-commands.ts';
import { pictureTools } from '#pages/shared/objects/commands/picture-tools.ts';
import { pointTable } from '#pages/shared/objects/commands/point-commands.ts';
import { objectTables } from '#pages/shared/objects/object-commands.ts';
import { iconCommands } from '#pages/shared/pictures/icon-pictures.ts';
import { languageCommands } from '#pages/shared/spelling/language-commands.ts';
import { themeCommands } from '#pages/shared/themes/theme-commands.ts';
import { correctCommands } from '#pages/shared/typing/correct-command.ts';
import { animationCommands } from '#pages/slides/animations/animation-commands.ts';
import { chartBuildTable } from '#pages/slides/animations/chart-build-commands.ts';
import { pathTable } from '#pages/slides/animations/path-commands.ts';
import { repeatTable } from '#pages/slides/animations/repeat-commands.ts';
import { textBuildTable } from '#pages/slides/animations/text-build-commands.ts';
import { triggerTable } from '#pages/slides/animations/trigger-commands.ts';
import { insertClipTable, playbackTable } from '#pages/slides/clips/playback-commands.ts';
import { gridCommands, guideCommands } from '#pages/slides/grid/grid-commands.tsx';
import { penCommands } from '#pages/slides/ink/pen-commands.ts';
import { insertWordArt, letterTable } from '#pages/slides/letters/letter-commands.ts';
import { letterPaint } from '#pages/slides/letters/letter-paint.ts';
import { masterCommands } from '#pages/slides/masters/master-commands.ts';
import { slidePanes } from '#pages/slides/panes/slide-panes.tsx';
import { insertPicture } from '#pages/slides/shapes/insert-content.ts';
import { textToDiagramTable } from '#pages/slides/shapes/text-to-diagram.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { languageSource } from '#pages/slides/spelling/text-language.ts';
import { transitionSoundTable } from '#pages/slides/transitions/sound-commands.ts';
import { transitionCommands } from '#pages/slides/transitions/transition-commands.ts';
import { translateCommands } from '#pages/slides/translation/translate-slides.ts';
import { insertWorksheetTable, worksheetTable } from '#pages/slides/worksheets/worksheet-commands.ts';
import { tr } from '#types/tr.ts';
import { blackWhiteCommands, slideColorCommands } from './color-commands.ts';
import { backgroundCommands, sizeCommands, slideTheme, themeScopeCommands } from './deck/design-commands.ts';
import { sectionCommands } from './deck/section-commands.ts';
import { slideCommands } from './deck/slide-commands.ts';
import { editSource, moreEditCommands, painterSource } from './edit-commands.ts';
import { fileCommands } from './file-commands.ts';
import { changePictureCommands, insertCommands, pointedLinkCommands } from './insert-commands.ts';
import { movieCommands } from './movie-commands.ts';
import { outlineCommands } from './outline-commands.ts';
import { cropCommands } from './shapes/crop-commands.ts';
import { defaultCommands } from './shapes/default-commands.ts';
import { drawCommands } from './shapes/draw-commands.ts';
import { drawingCommands } from './shapes/drawing-commands.ts';
import { slideLookCommands } from './shapes/look-commands.ts';
import { mergeCommands } from './shapes/merge-commands.ts';
import { connectorCommands, editTextCommands } from './shapes/object-commands.ts';
import { sketchCommands } from './shapes/sketch-commands.ts';
import { cellCommands } from './tables/cell-commands.ts';
import { tableCommands, tableLinesSource, tableStyleSource } from './tables/table-commands.ts';
import { fieldCommands } from './text/field-commands.ts';
import { fontSource } from './text/font-commands.ts';
import {
  alignSource,
  anchorCommands,
  bodyCommands,
  listSource,
  paragraphCommands,
} from './text/paragraph-commands.ts';
import { replaceFontCommands } from './text/replace-fonts.ts';
import { symbolCommands } from './text/symbol-commands.tsx';
import { showCommands, viewCommands } from './view-commands.ts';

/** What masters and layouts share with slides. */
const common: readonly CommandTable<SlideTools>[] = [
  tableFor(editSource, editCommands),
  linkUpdateCommands,
  tableFor(painterSource, painterCommands({ 'format.paint': 'Mod+Shift+C' })),
  moreEditCommands,
  tableFor(fontSource, fontCommands()),
  tableFor(languageSource, languageCommands),
  correctCommands,
  tableFor(fontSource, letterCommands({ 'font.clear': 'Mod+Space' })),
  tableFor(alignSource, alignCommands(alignKeys)),
  tableFor(listSource, listCommands),
  paragraphCommands,
  anchorCommands,
  bodyCommands,
  ...tablesFor((view: SlideTools) => view.charts, [...objectTables, ...chartTables]),
  tableFor(view => ({ view, editor: view.charts }), selectDataTable),
  tableFor(view => ({ view, editor: view.charts }), pictureTools),
  tableFor(view => ({ view, editor: view.charts }), altTextTable),
  ...tablesFor((view: SlideTools) => view.diagrams, diagramTables),
  slideLookCommands,
  sketchCommands,
  tableFor(view => view.moves.points, pointTable),
  letterTable,
  tableFor(view => letterPaint(view, view.objects.colors), letterPaintTable),
  insertWordArt,
  mergeCommands,
  drawingCommands,
  drawCommands,
  penCommands,
  editTextCommands,
  defaultCommands,
  blackWhiteCommands,
  connectorCommands,
  cropCommands,
  changePictureCommands,
  insertCommands,
  tableFor(
    view => ({
      readOnly: view.readOnly || !view.slide,
      // Icons go onto the slide the way other pictures do, under the name they come with. Having
      // no slide counts as read-only above, so that the commands aren't offered when there is
      // nowhere to put an icon.
      put: (icon, name) => insertPicture(view, icon, { name }),
    }),
    iconCommands(),
  ),
  pointedLinkCommands,
  fieldCommands,
  symbolCommands,
  tableFor(view => view.equations, insertEquationCommands(tr('Alt+= ¦keys'))),
  tableFor(view => view.equations, openEquationCommands),
  replaceFontCommands,
  tableFor(tableLinesSource, tableLineCommands),
  tableFor(tableStyleSource, tablePartCommands()),
  tableCommands,
  cellCommands,
  sizeCommands,
  backgroundCommands,
  tableFor(slideTheme, themeCommands),
  themeScopeCommands,
  viewCommands,
  slideColorCommands,
  paneCommands(slidePanes),
  gridCommands,
  guideCommands,
];

/**
 * Tables that make sense only for slides proper. While masters are shown, allCommands still makes
 * their commands but puts them to rest, so their ids remain known. A table that should also work
 * on masters and layouts belongs in `common` instead; listing it in both would make each of its
 * commands twice.
 */
const ofSlides: readonly CommandTable<SlideTools>[] = [
  slideCommands,
  tableFor(view => view.comments, commentCommands()),
  translateCommands,
  sectionCommands,
  transitionCommands,
  animationCommands,
  transitionSoundTable,
  textBuildTable,
  chartBuildTable,
  repeatTable,
  triggerTable,
  pathTable,
  insertClipTable,
  insertWorksheetTable,
  worksheetTable,
  playbackTable,
  showCommands,
  tableFor(view => view.output, outputCommands),
  pictureCommands,
  outlineCommands,
  movieCommands,
  fileCommands,
  textToDiagramTable,
];

/**
 * Besides feeding allCommands, this list is where shapeMenu finds the lines that tables add to the
 * `object` menu, such as `clip.play` from playbackTable. A table missing here is therefore missing
 * from that menu, too.
 */
export const slideTables = [...common, ...ofSlides];

/** Masters and layouts take over the keys and buttons of slides; what only slides have rests meanwhile. */
export const masterTables = [...common, masterCommands];

/**
 * Whether masters are shown is read once, when the map is made. The map has to be made again when
 * the view changes between slides and masters, or the wrong commands would rest. The view itself
 * is handed on by reference, so commands see its later state.
 */
export function allCommands(view: SlideTools): ReadonlyMap<string, Command> {
  // Each table gets two functions: one that gives the view when asked, and one that takes the work
  // of a command. That work is first wrapped by `behindTyped`, and the result goes to `follow`, so
  // no table needs to do either for itself. A command that ran its work by another way would miss
  // both.
  const commandsOf = (tables: readonly CommandTable<SlideTools>[]) =>
    tables.flatMap(table =>
      table.commands(
        () => view,
        work => view.follow(view.keys.behindTyped(work)),
      ),
    );
  // The order matters here. Resting commands come first and those for masters last, so that where
  // masterCommands uses the id of a slide command, the working one replaces the resting one in the
  // map below. Turned around, the resting command would win and the key or button would do nothing
  // on masters. In the other branch masterCommands is left out altogether.
  const all = view.showsMasters
    ? [...commandsOf(ofSlides).map(resting), ...commandsOf(masterTables)]
    : commandsOf(slideTables);
  // With the same id twice, a Map keeps the later command but at the place of the earlier one: for
  // A, B, A the entries are A, B, with the second A as value. Nothing reports such a double, so
  // ids must differ within the tables of one view unless replacing is meant.
  return new Map(all.map(command => [command.id, command]));
}

/**
 * Used only for the menu of a selected shape. The menu without a selection spells out the same
 * three commands, because there more ways to paste follow right after them.
 */
const clipboard = ['edit.cut', 'edit.copy', 'edit.paste', ''];

/** What a context menu offers for slides in the thumbnails. */
export const slideMenu: readonly string[] = [
  'edit.cut',
  'edit.copy',
  'edit.paste',
  'edit.pasteDesign',
  '',
  'slide.new',
  'slide.duplicate',
  'slide.delete',
  '',
  'section.add',
  '',
  'slide.layout',
  'slide.reset',
  'slide.hide',
  'slide.deleteNotes',
];

/** What a context menu offers on the slide in front. */
export function shapeMenu(view: SlideTools): readonly string[] {
  // Only the first selected shape is looked at. With a picture first and a table second, the menu
  // has no lines for rows and columns; the other way round it has them.
  const [shape] = view.selected;
  // With nothing selected the menu is about the slide itself: pasting, layout, background, guides
  // and notes. Returning here also means that `shape` is there for all that follows.
  if (!shape)
    return [
      'edit.cut',
      'edit.copy',
      'edit.paste',
      'edit.pasteDesign',
      'edit.pasteText',
      'edit.pasteWorksheet',
      'edit.pasteLink',
      '',
      'slide.layout',
      'slide.reset',
      'pane.background',
      '',
      'guide.vertical',
      'guide.horizontal',
      '',
      'comment.new',
      'view.notes',
      'link.open',
    ];
  // These and the lines below are put in only for a shape with tableData. They are kept in two
  // lists just for length and always go in together, adding first, then deleting and merging.
  const cells = ['table.rowAbove', 'table.rowBelow', 'table.columnLeft', 'table.columnRight'];
  const lines = ['table.deleteRows', 'table.deleteColumns', '', 'table.merge', 'table.splitCells', ''];
  // The menu is put together anew at each call, so it fits what is selected and whether text is
  // being typed at that moment. It holds only ids; whether a command can run is not checked here.
  // The lines from the tables come last and are taken from slideTables even while masters are
  // shown, where allCommands has those of slides at rest. Synonyms and the paragraph dialog are
  // offered only while typing is open.
  return [
    ...clipboard,
    'shape.editText',
    'picture.crop',
    'picture.change',
    '',
    ...(shape.tableData ? [...cells, ...lines] : []),
    'object.duplicate',
    'object.delete',
    'object.altText',
    '',
    'arrange.front',
    'arrange.back',
    '',
    'arrange.group',
    'arrange.ungroup',
    'object.lock',
    '',
    'link.open',
    'insert.link',
    'insert.hoverLink',
    'comment.new',
    ...(view.typing.open ? ['pane.synonyms', 'paragraph.dialog'] : []),
    '',
    'edit.copyPicture',
    'shape.savePicture',
    'pane.format',
    ...menuLines('object', slideTables),
  ];
}
