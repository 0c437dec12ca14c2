// What every editor's Review tab has for comments.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import type { CommentDesk } from './comment-desk.ts';
import { type CommentEditor, idOf } from './comment-editor.ts';

/** `shortcut` is the key for a new comment. */
export const commentCommands = (shortcut = 'Mod+Alt+M') =>
  commandTable(factsOf, [
    {
      id: 'comment.new',
      label: tr('New Comment'),
      icon: 'CommentAdd',
      shortcut,
      // `takesNew` is optional, and missing means yes; hence the comparison with `false` rather
      // than a test for truth.
      now: ({ desk, enabled }) => ({ enabled: enabled && desk.editor.takesNew !== false }),
      run: ({ desk }) => desk.begin(),
    },
    {
      id: 'comment.delete',
      label: tr('Delete Comment'),
      icon: 'CommentDismiss',
      now: ({ enabled, selected }) => ({ enabled: enabled && selected !== undefined }),
      // The `!` relies on `now`, which enables the command only with a discussion selected. The id
      // is that of its first remark, and removing this one takes the answers along.
      run: ({ desk, selected }) => desk.editor.remove([idOf(selected!)]),
    },
    {
      id: 'comment.deleteAll',
      label: tr('Delete All Comments'),
      now: ({ enabled, open }) => ({ enabled: enabled && open.length > 0 }),
      // Closed discussions stay, as `open` leaves them out. The editor gets all ids in one call.
      run: ({ desk, open }) => desk.editor.remove(open.map(idOf)),
    },
    {
      id: 'comment.resolve',
      label: tr('Resolve Comment'),
      icon: 'CommentCheckmark',
      // The label is added only for a resolved discussion. Otherwise the spread adds nothing, and
      // the row's own label holds.
      now: ({ enabled, selected }) => ({
        enabled: enabled && selected !== undefined,
        ...(selected?.done && { label: tr('Reopen Comment') }),
      }),
      run: ({ desk, selected }) => desk.editor.resolve(idOf(selected!), !selected!.done),
    },
    {
      id: 'comment.previous',
      label: tr('Previous Comment'),
      icon: 'CommentArrowLeft',
      // Going from one to another changes nothing in the document, so `enabled` isn't asked: this
      // also works in a read-only document and where all discussions are closed.
      now: ({ hasAny }) => ({ enabled: hasAny }),
      run: ({ desk }) => go(desk.editor, -1),
    },
    {
      id: 'comment.next',
      label: tr('Next Comment'),
      icon: 'CommentArrowRight',
      now: ({ hasAny }) => ({ enabled: hasAny }),
      run: ({ desk }) => go(desk.editor, 1),
    },
  ]);

/**
 * What the rows above decide by. `selected` is sought among the open ones, so with the caret at a
 * closed discussion it is undefined, and Delete and Resolve are off. With three discussions of
 * which one is closed, `open` has two, while `hasAny` counts all three.
 */
function factsOf(desk: CommentDesk) {
  const { editor } = desk;
  const all = editor.discussions();
  const open = all.filter(({ closed }) => !closed);
  const selected = open.find(each => idOf(each) === editor.selected());
  return { desk, open, selected, hasAny: all.length > 0, enabled: !editor.readOnly };
}

/**
 * The editor may have nowhere to go; then what is shown stays as it is.
 */
function go(editor: CommentEditor, by: 1 | -1): void {
  const next = editor.next(by);
  if (next !== undefined) editor.show(next);
}

/** `more` are further commands that delete. */
export const commentGroup = (more: readonly string[] = []): RibbonGroup => ({
  label: tr('Comments'),
  rank: 3,
  controls: [
    large('comment.new'),
    menu(tr('Delete'), 'CommentDismiss', ['comment.delete', 'comment.deleteAll', ...more], true),
    button('comment.previous', true),
    button('comment.next', true),
    rows,
    button('comment.resolve', true),
    toggle('pane.comments', true),
  ],
});
