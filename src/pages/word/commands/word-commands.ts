// All that can be done in a Word document, for menu, ribbon and keys.

import { chartTables } from '#pages/charts/chart-commands.ts';
import { selectDataTable } from '#pages/charts/data/select-data.tsx';
import { outputCommands } from '#pages/output/document-output.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import {
  type CommandTable,
  commandsById,
  tableFor,
  tablesFor,
} from '#pages/shared/commands/command-table.ts';
import { editCommands, painterCommands } from '#pages/shared/commands/edit-commands.ts';
import { fontCommands, letterCommands } from '#pages/shared/commands/font-commands.ts';
import { alignCommands, alignKeys, listCommands } from '#pages/shared/commands/paragraph-commands.ts';
import { tableLineCommands, tablePartCommands } from '#pages/shared/commands/table-commands.ts';
import { commentCommands } from '#pages/shared/comments/comment-commands.ts';
import { diagramTables } from '#pages/shared/diagrams/diagram-commands.ts';
import { paneCommands } from '#pages/shared/editor/side-panes.ts';
import { insertEquationCommands, openEquationCommands } from '#pages/shared/equations/equation-commands.ts';
import { linkUpdateCommands } from '#pages/shared/links/link-commands.ts';
import { cropToCommands } from '#pages/shared/objects/commands/crop-to.ts';
import { letterPaintTable, lettersOf } from '#pages/shared/objects/commands/letter-commands.ts';
import { pictureTools } from '#pages/shared/objects/commands/picture-tools.ts';
import { pointTable } from '#pages/shared/objects/commands/point-commands.ts';
import { objectTables } from '#pages/shared/objects/object-commands.ts';
import { iconCommands } from '#pages/shared/pictures/icon-pictures.ts';
import { languageCommands } from '#pages/shared/spelling/language-commands.ts';
import { themeCommands } from '#pages/shared/themes/theme-commands.ts';
import { correctCommands } from '#pages/shared/typing/correct-command.ts';
import { blockCommands } from '#pages/word/blocks/block-commands.ts';
import { pasteFormCommands } from '#pages/word/clipboard/paste-options.ts';
import { compareCommands } from '#pages/word/comparing/compare-commands.ts';
import { embeddedCommands, insertEmbeddedCommands } from '#pages/word/embedded/embedded-commands.ts';
import { equationOptionCommands } from '#pages/word/equations/equation-options.ts';
import { mailingCommands } from '#pages/word/mailings/mailing-commands.ts';
import { putIcon } from '#pages/word/objects/put-objects.ts';
import { languageSource } from '#pages/word/spelling/text-language.ts';
import { wordPanes } from '#pages/word/view/panes.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { documentTheme } from './document-theme.ts';
import { editSource, moreEditCommands, painterSource } from './edit-commands.ts';
import { fileCommands } from './file-commands.ts';
import { formCommands } from './form-commands.ts';
import { goCommands } from './go-commands.ts';
import { headerCommands, pageBackgroundCommands, readyHeaderCommands } from './header-commands.ts';
import { layoutCommands } from './layout-commands.ts';
import { noteCommands } from './note-commands.ts';
import { insertObjectCommands, objectCommands, pictureCommands } from './object-commands.ts';
import { dateCommands, linkCommands, openedLinkCommands, referenceCommands } from './reference-commands.ts';
import { citationCommands } from './references/citation-commands.ts';
import { fieldCommands } from './references/field-commands.ts';
import { placeCommands } from './references/place-commands.ts';
import { captionCommands, pageNumberCommands, tableOfCommands } from './references/table-commands.ts';
import { wordCommentCommands } from './review/comment-commands.ts';
import { markupCommands } from './review/markup-commands.ts';
import { protectionCommands } from './review/protection-commands.ts';
import { reviewCommands } from './review/review-commands.ts';
import { cellBorderCommands } from './tables/cell-border-commands.ts';
import { cellMoveCommands } from './tables/cell-move-commands.ts';
import { tableFormulaCommands } from './tables/formula-commands.ts';
import {
  insertTableCommands,
  tableCommands,
  tableLinesSource,
  tableStyleSource,
} from './tables/table-commands.ts';
import { borderCommands } from './text/border-commands.ts';
import { capitalCommands } from './text/capital-commands.ts';
import { characterCommands } from './text/character-commands.ts';
import { characterStyleCommands, fontSource } from './text/font-commands.ts';
import { listItemCommands, listLookCommands } from './text/list-commands.ts';
import { alignSource, listSource, paragraphCommands, styleCommands } from './text/paragraph-commands.ts';
import { symbolCommands } from './text/symbol-commands.ts';
import { viewCommands } from './view-commands.ts';

/** Of two commands with one key the first one that can be run takes it. */
export const wordTables: readonly CommandTable<WordWriting>[] = [
  tableFor(editSource, editCommands),
  linkUpdateCommands,
  tableFor(painterSource, painterCommands()),
  moreEditCommands,
  tableFor(view => view.pasteOptions, pasteFormCommands),
  tableFor(fontSource, fontCommands()),
  tableFor(fontSource, letterCommands()),
  characterStyleCommands,
  characterCommands,
  capitalCommands,
  tableFor(alignSource, alignCommands(alignKeys)),
  tableFor(listSource, listCommands),
  listLookCommands,
  listItemCommands,
  paragraphCommands,
  styleCommands,
  borderCommands,
  symbolCommands,
  tableFor(view => view.equations, insertEquationCommands(tr('Alt+= ¦keys'))),
  tableFor(view => view.equations, openEquationCommands),
  equationOptionCommands,
  layoutCommands,
  tableFor(documentTheme, themeCommands),
  blockCommands,
  headerCommands,
  readyHeaderCommands,
  pageBackgroundCommands,
  noteCommands,
  reviewCommands,
  tableFor(languageSource, languageCommands),
  tableFor(view => view.comments, commentCommands()),
  wordCommentCommands,
  markupCommands,
  compareCommands,
  insertTableCommands,
  tableFor(tableLinesSource, tableLineCommands),
  tableFor(tableStyleSource, tablePartCommands()),
  tableCommands,
  cellBorderCommands,
  cellMoveCommands,
  tableFormulaCommands,
  ...tablesFor((view: WordWriting) => view.objects.charts, [...objectTables, ...chartTables]),
  tableFor(view => ({ view, editor: view.objects.charts }), selectDataTable),
  tableFor(view => ({ view, editor: view.objects.charts }), pictureTools),
  tableFor(view => view.objects.editor, cropToCommands),
  tableFor(view => view.objects.points, pointTable),
  tableFor(view => lettersOf(view.objects.charts), letterPaintTable),
  ...tablesFor((view: WordWriting) => view.objects.diagrams, diagramTables),
  insertObjectCommands,
  insertEmbeddedCommands,
  embeddedCommands,
  tableFor(
    view => ({ readOnly: !view.mayEdit, put: (icon, name) => putIcon(view, icon, name) }),
    iconCommands(),
  ),
  objectCommands,
  pictureCommands,
  linkCommands,
  openedLinkCommands,
  dateCommands,
  referenceCommands,
  fieldCommands,
  captionCommands,
  tableOfCommands,
  pageNumberCommands,
  placeCommands,
  citationCommands,
  mailingCommands,
  formCommands,
  protectionCommands,
  viewCommands,
  goCommands,
  correctCommands,
  fileCommands,
  paneCommands(wordPanes),
  tableFor(view => view.output, outputCommands),
];

/** What comes behind a paste waits until that is in the text. */
export const wordCommands = (view: WordWriting): ReadonlyMap<string, Command> =>
  commandsById(wordTables, view, work => view.follow(view.clipboard.pending.after(work)));
