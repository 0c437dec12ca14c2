// All that can be done in a presentation, for menu, ribbon and keys.

import { chartCommands } from '#pages/charts/chart-commands.ts';
import { pictureCommands } from '#pages/output/pictures/pages-as-pictures.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import { type CommandTable, tableFor } from '#pages/shared/commands/command-table.ts';
import { menuLines } from '#pages/shared/commands/places.ts';
import { commentCommands } from '#pages/shared/comments/comment-commands.ts';
import { objectCommands } from '#pages/shared/objects/object-commands.ts';
import { themeCommands } from '#pages/shared/themes/theme-commands.ts';
import { animationCommands } from '#pages/slides/animations/animation-commands.ts';
import { pathTable } from '#pages/slides/animations/path-commands.ts';
import { triggerTable } from '#pages/slides/animations/trigger-commands.ts';
import { insertClipTable, playbackTable } from '#pages/slides/clips/playback-commands.ts';
import { gridCommands } from '#pages/slides/grid/grid-commands.tsx';
import { masterCommands } from '#pages/slides/masters/master-commands.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { transitionSoundTable } from '#pages/slides/transitions/sound-commands.ts';
import { transitionCommands } from '#pages/slides/transitions/transition-commands.ts';
import type { CommandArea } from './command-list.ts';
import { designCommands, slideTheme } from './deck/design-commands.ts';
import { sectionCommands } from './deck/section-commands.ts';
import { slideCommands } from './deck/slide-commands.ts';
import { editCommands } from './edit-commands.ts';
import { fileCommands } from './file-commands.ts';
import { insertCommands } from './insert-commands.ts';
import { movieCommands } from './movie-commands.ts';
import { outlineCommands } from './outline-commands.ts';
import { cropCommands } from './shapes/crop-commands.ts';
import { connectorCommands, formCommands } from './shapes/object-commands.ts';
import { cellCommands } from './tables/cell-commands.ts';
import { tableCommands } from './tables/table-commands.ts';
import { fontCommands } from './text/font-commands.ts';
import { paragraphCommands } from './text/paragraph-commands.ts';
import { showCommands, viewCommands } from './view-commands.ts';

/** What masters and layouts share with slides. */
const common: readonly (CommandArea | CommandTable<SlidesView>)[] = [
  editCommands,
  fontCommands,
  paragraphCommands,
  view => objectCommands(view.charts),
  view => chartCommands(view.charts),
  formCommands,
  cropCommands,
  insertCommands,
  tableCommands,
  cellCommands,
  designCommands,
  tableFor(slideTheme, themeCommands),
  viewCommands,
  gridCommands,
];

const ofSlides: readonly (CommandArea | CommandTable<SlidesView>)[] = [
  slideCommands,
  tableFor(view => view.comments, commentCommands()),
  sectionCommands,
  transitionCommands,
  animationCommands,
  transitionSoundTable,
  triggerTable,
  pathTable,
  insertClipTable,
  playbackTable,
  showCommands,
  view => view.output.commands,
  view => pictureCommands(view.pictures, dialog => view.openDialog(dialog)),
  outlineCommands,
  movieCommands,
  fileCommands,
];

/** Those that also say where their commands stand. */
export const slideTables = [...common, ...ofSlides].filter(area => typeof area !== 'function');

export function allCommands(view: SlidesView): ReadonlyMap<string, Command> {
  const commandsOf = (areas: readonly (CommandArea | CommandTable<SlidesView>)[]) =>
    areas
      .flatMap(area => (typeof area === 'function' ? area(view) : area.commands(view)))
      .map(command => [command.id, command] as const);
  if (!view.showsMasters) return new Map(commandsOf([...common, ...ofSlides]));
  const resting = commandsOf(ofSlides).map(([id, command]) => [id, { ...command, enabled: false }] as const);
  return new Map([...resting, ...commandsOf([...common, masterCommands])]);
}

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
  'slide.hide',
  'slide.reset',
];

/** What a context menu offers on the slide in front. */
export function shapeMenu(view: SlidesView): readonly string[] {
  const [shape] = view.selected;
  if (!shape) return [...clipboard, 'slide.reset', 'comment.new', 'view.notes', 'link.open'];
  const cells = ['table.rowAbove', 'table.rowBelow', 'table.columnLeft', 'table.columnRight'];
  const lines = ['table.deleteRows', 'table.deleteColumns', '', 'table.merge', 'table.split', ''];
  return [
    ...clipboard,
    'shape.editText',
    'picture.crop',
    'picture.change',
    '',
    ...(shape.tableData ? [...cells, ...lines] : []),
    ...connectorCommands,
    '',
    'edit.duplicate',
    'object.delete',
    '',
    'arrange.front',
    'arrange.back',
    '',
    'arrange.group',
    'arrange.ungroup',
    '',
    'link.open',
    'insert.link',
    'comment.new',
    ...(view.typing.open ? ['text.paragraph'] : []),
    '',
    'edit.copyPicture',
    'shape.savePicture',
    'pane.format',
    ...menuLines('object', slideTables),
  ];
}
