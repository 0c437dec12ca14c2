// The pane that lists all discussions of a document, with those that are done.
import type { DocumentView } from '#pages/shared/document-view.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { useStore } from '#pages/shared/store.ts';
import { tr } from '#types/tr.ts';
import { CommentCard, NewCommentCard } from './comment-card.tsx';
import type { CommentDesk } from './comment-desk.ts';
import { idOf } from './comment-editor.ts';

interface CommentsPaneProps {
  readonly view: Pick<DocumentView, 'state' | 'subscribe'>;
  readonly desk: CommentDesk;
}

function CommentsPane({ view, desk }: CommentsPaneProps) {
  // Called for its subscription alone: the value is dropped, and the discussions are read afresh
  // from the desk's editor each time the pane is drawn.
  useStore(view);
  const { editor, pending } = desk;
  const discussions = editor.discussions();
  // Both lists keep the order in which the editor gives the discussions, so resolving one moves
  // its card below the heading and leaves the order of the others alone.
  const open = discussions.filter(({ done }) => !done);
  const done = discussions.filter(each => each.done);
  // A comment just begun is written in the pane only where the editor shows no cards of its own;
  // otherwise two fields would stand for the same pending comment. The New Comment button goes by
  // `pending` alone, so it is hidden in both cases and a second comment can't be begun over the
  // first.
  const isHere = pending !== undefined && !editor.showsCards;
  return (
    <div className="comments-pane">
      {!editor.readOnly && !pending && (
        <button type="button" className="comment-new" onClick={() => desk.begin()}>
          {tr('New Comment')}
        </button>
      )}
      {isHere && <NewCommentCard desk={desk} />}
      {discussions.length === 0 && !isHere && <p>{tr('There are no comments yet.')}</p>}
      {open.map(discussion => (
        <CommentCard key={idOf(discussion)} desk={desk} discussion={discussion} />
      ))}
      {done.length > 0 && <h3>{tr('Resolved')}</h3>}
      {done.map(discussion => (
        <CommentCard key={idOf(discussion)} desk={desk} discussion={discussion} />
      ))}
    </div>
  );
}

/** `desk` is asked when the pane shows: the view may still be in the making. */
export const commentsPane = (view: CommentsPaneProps['view'], desk: () => CommentDesk): SidePane => ({
  id: 'comments',
  title: tr('Comments'),
  icon: 'CommentMultiple',
  side: 'right',
  body: () => <CommentsPane view={view} desk={desk()} />,
});
