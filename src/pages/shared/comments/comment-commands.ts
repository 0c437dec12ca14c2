// What every editor's Review tab has for comments.
import { type Command, command } from '#pages/shared/commands/command.ts';
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import type { CommentDesk } from './comment-desk.ts';
import { idOf } from './comment-editor.ts';

export function commentCommands(desk: CommentDesk, shortcut = 'Mod+Alt+M'): readonly Command[] {
  const { editor } = desk;
  const all = editor.discussions().filter(({ closed }) => !closed);
  const selected = all.find(each => idOf(each) === editor.selected());
  const go = (by: 1 | -1) => {
    const next = editor.next(by);
    if (next !== undefined) editor.show(next);
  };
  const mayWrite = !editor.readOnly;
  const hasAny = editor.discussions().length > 0;
  return [
    command('comment.new', tr('New Comment'), () => desk.begin(), {
      icon: 'CommentAdd',
      shortcut,
      enabled: mayWrite,
    }),
    command('comment.delete', tr('Delete Comment'), () => editor.remove([idOf(selected!)]), {
      icon: 'CommentDismiss',
      enabled: mayWrite && selected !== undefined,
    }),
    command('comment.deleteAll', tr('Delete All Comments'), () => editor.remove(all.map(idOf)), {
      enabled: mayWrite && all.length > 0,
    }),
    command(
      'comment.resolve',
      selected?.done ? tr('Reopen Comment') : tr('Resolve Comment'),
      () => editor.resolve(idOf(selected!), !selected!.done),
      { icon: 'CommentCheckmark', enabled: mayWrite && selected !== undefined },
    ),
    command('comment.previous', tr('Previous Comment'), () => go(-1), {
      icon: 'CommentArrowLeft',
      enabled: hasAny,
    }),
    command('comment.next', tr('Next Comment'), () => go(1), { icon: 'CommentArrowRight', enabled: hasAny }),
  ];
}

/** `more` are further commands that delete. */
export const commentGroup = (more: readonly string[] = []): RibbonGroup => ({
  label: tr('Comments'),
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
