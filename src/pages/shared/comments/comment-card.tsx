// A discussion as people read it and take part in it: beside the text, over a cell, or in the pane.
import { useState } from 'react';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { tr } from '#types/tr.ts';
import type { CommentDesk } from './comment-desk.ts';
import { type Discussion, idOf, type Remark } from './comment-editor.ts';
import { shownDate } from './shown-date.ts';
import { WritingField } from './writing-field.tsx';

interface CardProps {
  readonly desk: CommentDesk;
  readonly discussion: Discussion;
}

/** Elements with `data-beside` have their keys for themselves, also over a document. */
export function CommentCard({ desk, discussion }: CardProps) {
  const { editor } = desk;
  // `history` may be missing and then counts as empty, so that the list below can be mapped
  // without asking.
  const { remarks, done, place, history = [], closed } = discussion;
  // The id of the first remark stands for the whole discussion. The reply field's draft is
  // `answer` and this id, the same key under which `desk.answer` keeps a refused text, so the
  // words turn up again in that field.
  const id = idOf(discussion);
  // `closed` is a text with the reason, and its presence is what counts. `done` isn't asked here:
  // a resolved discussion loses its reply field, but its remarks can still be edited or deleted,
  // and it can be reopened.
  const mayWrite = !editor.readOnly && !closed;
  return (
    <article className="comment-card" data-beside data-done={done} data-current={editor.selected() === id}>
      <button
        type="button"
        className="comment-way"
        aria-label={tr('Go to the comment of {name}', { name: remarks[0].author })}
        onClick={() => editor.show(id)}
      />
      {place && <p className="comment-place">{place}</p>}
      {remarks.map((remark, at) => (
        <RemarkEntry key={remark.id} desk={desk} remark={remark} isAnswer={at > 0} mayWrite={mayWrite}>
          {at === 0 && mayWrite && (
            <CardButton
              icon={done ? 'ArrowUndo' : 'Checkmark'}
              label={done ? tr('Reopen') : tr('Resolve')}
              run={() => editor.resolve(id, !done)}
            />
          )}
        </RemarkEntry>
      ))}
      {history.map(line => (
        <p key={line} className="comment-history">
          {line}
        </p>
      ))}
      {closed && <p className="comment-history">{closed}</p>}
      {mayWrite && !done && (
        <WritingField
          prompt={tr('Reply')}
          desk={desk}
          draft={`answer ${id}`}
          post={text => desk.answer(id, text)}
        />
      )}
    </article>
  );
}

/** The card of a comment that is still to be written. */
export function NewCommentCard({ desk }: Pick<CardProps, 'desk'>) {
  // Both ways out lead to `desk.end`: with a text it posts the pending comment, without one it
  // gives it up. The draft must be called `new`, since `end` puts a refused text back under that
  // key.
  return (
    <article className="comment-card" data-beside data-current="true">
      <WritingField
        prompt={tr('Start a conversation')}
        desk={desk}
        draft="new"
        takesKeyboard
        post={text => desk.end(text)}
        cancel={() => desk.end()}
      />
    </article>
  );
}

/**
 * One remark, be it the comment itself or an answer. `children` are further buttons before Edit
 * and Delete; the card passes Resolve or Reopen for the first remark alone, as that concerns the
 * whole discussion.
 */
function RemarkEntry({
  desk,
  remark: { id, author, date, text },
  isAnswer,
  mayWrite,
  children,
}: Pick<CardProps, 'desk'> & {
  readonly remark: Remark;
  readonly isAnswer: boolean;
  readonly mayWrite: boolean;
  readonly children: React.ReactNode;
}) {
  const { editor, drafts } = desk;
  // Must be the key that `desk.change` uses. The id is the remark's own, so several remarks of one
  // discussion can have drafts at once.
  const draft = `change ${id}`;
  const [isOpen, setOpen] = useState(false);
  // A draft opens the field even if nobody pressed Edit here: the card may have come back into
  // sight with its state lost, or the document may have refused the text. `drafts` is a plain map
  // that React doesn't watch, so a change in it shows at the next render.
  const isChanging = isOpen || drafts.has(draft);
  return (
    <section className="comment-remark" data-answer={isAnswer}>
      <header>
        <strong>{author || tr('Unknown')}</strong>
        <time>{shownDate(date)}</time>
        {mayWrite && (
          <span className="comment-buttons">
            {children}
            <CardButton icon="Edit" label={tr('Edit')} run={() => setOpen(true)} />
            <CardButton icon="Delete" label={tr('Delete')} run={() => editor.remove([id])} />
          </span>
        )}
      </header>
      {isChanging ? (
        <WritingField
          prompt={tr('Comment')}
          desk={desk}
          draft={draft}
          before={text}
          takesKeyboard
          post={next => {
            // This doesn't lose a refused text: the desk puts it back into `drafts`, also when the
            // refusal comes later through a promise, and `isChanging` is then true again.
            setOpen(false);
            desk.change(id, next);
          }}
          cancel={() => setOpen(false)}
        />
      ) : (
        <p>{text}</p>
      )}
    </section>
  );
}

/**
 * The button shows just an icon, so `title` has to say what it does.
 */
function CardButton({
  icon,
  label,
  run,
}: {
  readonly icon: string;
  readonly label: string;
  readonly run: () => void;
}) {
  return (
    <button type="button" title={label} onClick={run}>
      <Icon name={icon} />
    </button>
  );
}
