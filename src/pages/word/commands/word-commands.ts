// All that can be done in a Word document, for menu, ribbon and keys.
import type { Command } from '#pages/shared/commands/command.ts';
import { type CommandTable, tableFor } from '#pages/shared/commands/command-table.ts';
import { commentCommands } from '#pages/shared/comments/comment-commands.ts';
import { themeCommands } from '#pages/shared/themes/theme-commands.ts';
import { blockCommands } from '#pages/word/blocks/block-commands.ts';
import { compareCommands } from '#pages/word/comparing/compare-commands.ts';
import { mailingCommands } from '#pages/word/mailings/mailing-commands.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import type { CommandArea } from './command-list.ts';
import { documentTheme } from './document-theme.ts';
import { editCommands } from './edit-commands.ts';
import { fileCommands } from './file-commands.ts';
import { formCommands } from './form-commands.ts';
import { goCommands } from './go-commands.ts';
import { headerCommands } from './header-commands.ts';
import { layoutCommands } from './layout-commands.ts';
import { noteCommands } from './note-commands.ts';
import { objectCommands } from './object-commands.ts';
import { referenceCommands } from './reference-commands.ts';
import { citationCommands } from './references/citation-commands.ts';
import { fieldCommands } from './references/field-commands.ts';
import { placeCommands } from './references/place-commands.ts';
import { tableOfCommands } from './references/table-commands.ts';
import { wordCommentCommands } from './review/comment-commands.ts';
import { markupCommands } from './review/markup-commands.ts';
import { protectionCommands } from './review/protection-commands.ts';
import { reviewCommands } from './review/review-commands.ts';
import { cellBorderCommands } from './tables/cell-border-commands.ts';
import { cellMoveCommands } from './tables/cell-move-commands.ts';
import { tableCommands } from './tables/table-commands.ts';
import { borderCommands } from './text/border-commands.ts';
import { capitalCommands } from './text/capital-commands.ts';
import { characterCommands } from './text/character-commands.ts';
import { fontCommands } from './text/font-commands.ts';
import { listCommands } from './text/list-commands.ts';
import { paragraphCommands } from './text/paragraph-commands.ts';
import { symbolCommands } from './text/symbol-commands.ts';
import { viewCommands } from './view-commands.ts';

const areas: readonly (CommandArea | CommandTable<WordView>)[] = [
  editCommands,
  fontCommands,
  characterCommands,
  capitalCommands,
  paragraphCommands,
  borderCommands,
  symbolCommands,
  layoutCommands,
  tableFor(documentTheme, themeCommands),
  blockCommands,
  headerCommands,
  noteCommands,
  reviewCommands,
  tableFor(view => view.comments, commentCommands()),
  wordCommentCommands,
  markupCommands,
  protectionCommands,
  compareCommands,
  tableCommands,
  cellBorderCommands,
  cellMoveCommands,
  objectCommands,
  listCommands,
  referenceCommands,
  fieldCommands,
  tableOfCommands,
  placeCommands,
  citationCommands,
  mailingCommands,
  formCommands,
  viewCommands,
  goCommands,
  fileCommands,
  view => view.panes.commands,
  view => view.output.commands,
];

/** Those that also say where their commands stand. */
export const wordTables = areas.filter(area => typeof area !== 'function');

/**
 * A key may come before the frame has heard of the last selection: a command then runs as it is now. What comes behind
 * a paste waits until that is in the text.
 */
export function wordCommands(view: WordView): ReadonlyMap<string, Command> {
  const now = listed(view);
  const run = (id: string, value: string | undefined) =>
    (view.isStale ? listed(view) : now).find(command => command.id === id)?.run(value);
  const { pending } = view.clipboard;
  const ofAreas = now.map(command => ({
    ...command,
    run: (value?: string) => pending.after(() => run(command.id, value)),
  }));
  const ofTables = areas.flatMap(area =>
    typeof area === 'function' ? [] : area.commands(view, work => pending.after(work)),
  );
  return new Map([...ofAreas, ...ofTables].map(command => [command.id, command]));
}

function listed(view: WordView): readonly Command[] {
  const format = view.format.now;
  return areas.flatMap(area => (typeof area === 'function' ? area(view, format) : []));
}
