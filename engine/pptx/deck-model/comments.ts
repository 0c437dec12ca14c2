// Comments on slides: threads with replies, some of them tasks.

export interface CommentAuthor {
  readonly name: string;
  readonly initials: string;
}

export interface SlideCommentReply {
  readonly id: string;
  readonly author?: CommentAuthor;
  /** UTC, such as 2008-08-04T21:27:14.875. */
  readonly created?: string;
  readonly text: string;
}

export interface SlideCommentTaskEvent {
  readonly kind: 'assigned' | 'completed' | 'reopened';
  readonly time?: string;
  readonly author?: CommentAuthor;
  readonly assignee?: CommentAuthor;
}

export interface SlideComment extends SlideCommentReply {
  readonly resolved: boolean;
  readonly title?: string;
  /** The place of the mark, in points. */
  readonly left?: number;
  readonly top?: number;
  /** The shape that the comment is pinned to. */
  readonly shapeId?: number;
  readonly replies: readonly SlideCommentReply[];
  readonly task?: { readonly assignee?: CommentAuthor; readonly history: readonly SlideCommentTaskEvent[] };
  /** A comment of the older kind; the first change to any of its slide makes all of them present ones. */
  readonly legacy?: true;
}
