// What can be done with what lies under the mouse.
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import { readFieldEvents } from '#docx/edit/references/fields/field-ranges.ts';
import { chartMenu } from '#pages/charts/chart-menu.ts';
import { menuLines } from '#pages/shared/commands/places.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { spellingMenu } from '#pages/shared/spelling/spelling-menu.ts';
import { wordTables } from '#pages/word/commands/word-commands.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';

/** What the text's menu offers, by ids of commands. */
export const textMenu: readonly string[] = [
  'edit.cut',
  'edit.copy',
  'edit.paste',
  'edit.pasteMerged',
  'edit.pasteText',
  'edit.pasteWorksheet',
  'edit.pasteLink',
  '',
  'font.bold',
  'font.italic',
  'font.underline',
  '',
  'list.bullet',
  'list.number',
  'list.restart',
  'list.continue',
  'list.start',
  '',
  'pane.synonyms',
  'font.dialog',
  'paragraph.dialog',
  'section.up',
  'section.down',
  'header.close',
  '',
  'field.update',
  'field.edit',
  'view.fieldCodes',
  'comment.new',
  'comment.resolve',
  'comment.delete',
  'link.open',
  'insert.link',
  'link.remove',
  'table.rowAbove',
  'table.rowBelow',
  'table.columnLeft',
  'table.columnRight',
  'table.insertCells',
  'table.deleteRows',
  'table.deleteColumns',
  'table.merge',
  'table.splitCells',
  'table.delete',
  'table.properties',
  'table.modifyStyle',
];

/** The same for a picture, shape or text box. */
export const objectMenu: readonly string[] = [
  'edit.cut',
  'edit.copy',
  'edit.paste',
  '',
  'shape.editText',
  'picture.change',
  'shape.savePicture',
  'picture.crop',
  'object.altText',
  '',
  'arrange.front',
  'arrange.back',
  '',
  'arrange.group',
  'arrange.ungroup',
  '',
  'object.wrap.inline',
  'object.wrap.square',
  'object.wrap.front',
  'object.layout',
  'object.hide',
  '',
  'textBox.link',
  'textBox.unlink',
  'object.delete',
  'shape.setDefault',
  'pane.format',
];

/** Opens the menu for the selection. */
export async function openContextMenu(
  view: WordRooms,
  at: { readonly x: number; readonly y: number },
): Promise<void> {
  view.tellFrame();
  // A selected object has no word under the mouse to correct, so spelling is asked only when no
  // object is shown. Without a mistake `corrections` stays empty and the menu starts straight with
  // the commands.
  const mistake = view.objects.shown ? undefined : view.spelling.at();
  const corrections = mistake
    ? await spellingMenu(mistake, text => view.spelling.correct(mistake, text))
    : [];
  // Read after the wait for the suggestions, so the menu goes by the commands, document and
  // selection as they are when it opens, not as they were at the click.
  const { commands } = view.state();
  const { document } = view.session;
  // Goes by whole paragraphs: one field anywhere in a paragraph that the selection touches is
  // enough, even if the selected words lie beside it.
  const hasField = selectedParts(document, view.selection).some(
    ({ paragraph }) => readFieldEvents(document.paragraph(paragraph)!.node).length > 0,
  );
  // Separators and `edit.` commands pass even when disabled. Any other id must be known and
  // enabled, and `field.` and `view.` ids need a field as well: `view.fieldCodes` is left out in
  // plain text although it is enabled.
  const isOffered = (id: string) =>
    id === '' ||
    id.startsWith('edit.') ||
    (commands.get(id)?.enabled && (!/^(?:field\.|view\.)/.test(id) || hasField));
  const entries = (
    view.objects.shown
      ? chartMenu(view.objects.charts, [...objectMenu, ...menuLines('object', wordTables)])
      : [...textMenu, ...menuLines('text', wordTables)]
  ).filter(isOffered);
  // Corrections come last, so one of them would win over a command with the same id, just as it
  // does when the choice is run below.
  const offered = new Map([...commands, ...corrections.map(each => [each.id, each] as const)]);
  openPopupMenu(
    view.pages.surface.element,
    at,
    [...corrections.map(({ id }) => id), ...(corrections.length > 0 ? [''] : []), ...entries],
    offered,
    id => {
      // A correction has its own `run`, which the host doesn't know by id. Whatever isn't found
      // among them is an ordinary command.
      const correction = corrections.find(each => each.id === id);
      if (correction) void correction.run();
      else view.host.run(id);
    },
  );
}
