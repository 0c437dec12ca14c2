// Marks of comments on the slide in front. They are dragged to where they belong, and a click opens the discussion.
import { useState } from 'react';
import { CommentCard, NewCommentCard } from '#pages/shared/comments/comment-card.tsx';
import { idOf } from '#pages/shared/comments/comment-editor.ts';
import { OverlayCards } from '#pages/shared/comments/overlay-cards.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideComment } from '#pptx/deck-model/comments.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';

/** The card's width with room beside it, and that of a mark, in pixels. */
const [cardWidth, markWidth] = [306, 30];

/** Where the first mark stands that is about no shape, and how far the next ones are from it; in points. */
const corner = { x: 6, y: 6 };
const step = 18;

/** So far a hand may tremble in a click, in pixels. */
const tremble = 4;

export class CommentMarks {
  readonly #view: SlideRooms;
  readonly #cards: OverlayCards;

  constructor(view: SlideRooms) {
    this.#view = view;
    this.#cards = new OverlayCards(view.surface.canvas.overlay, 'slide-comments');
    this.#cards.element.addEventListener('keydown', event => {
      if (event.key === 'Escape') view.commentEditor.close();
    });
  }

  update(): void {
    const view = this.#view;
    const { slide, comments: desk, commentEditor, surface } = view;
    const { scale } = surface;
    const onScreen = (place: Point) => {
      const { x, y } = surface.fromSlide(place);
      return { x: x * scale, y: y * scale };
    };
    const shown = view.showsMasters ? [] : (slide?.comments ?? []).filter(each => !each.resolved);
    const selected = commentEditor.selected();
    const open = commentEditor.showsCards
      ? commentEditor.discussions().find(each => idOf(each) === selected)
      : undefined;
    const opened = slide?.comments?.find(({ id }) => id === selected);
    const isNew = desk.pending !== undefined && commentEditor.showsCards;
    const [shape] = view.selected;
    const beside = isNew
      ? onScreen(shape ? { x: shape.left + shape.width, y: shape.top } : corner)
      : opened && onScreen(placeOf(opened, slide!, shown.indexOf(opened)));
    const { x: left, width } = surface.canvas.visible();
    // At the right edge of the window, the card stands on the mark's other side.
    const isAtEdge = beside && beside.x + markWidth + cardWidth > (left + width) * scale;
    const aside = isAtEdge ? -cardWidth : markWidth;
    this.#cards.show(
      <>
        {shown.map((comment, at) => (
          <CommentMark
            key={comment.id}
            comment={comment}
            at={onScreen(placeOf(comment, slide!, at))}
            isOpen={comment.id === selected}
            open={() => (comment.id === selected ? commentEditor.close() : commentEditor.show(comment.id))}
            move={by => {
              const { x, y } = placeOf(comment, slide!, at);
              commentEditor.move(comment.id, { left: x + by.x / scale, top: y + by.y / scale });
            }}
          />
        ))}
        {beside && (isNew || open) && (
          <div className="slide-comment" style={{ translate: `${beside.x + aside}px ${beside.y}px` }}>
            {isNew ? <NewCommentCard desk={desk} /> : <CommentCard desk={desk} discussion={open!} />}
          </div>
        )}
      </>,
    );
  }

  remove(): void {
    this.#cards.remove();
  }
}

/** In points. What is about a shape stands at its corner; what names no place, in a row at the top. */
function placeOf({ shapeId, left, top }: SlideComment, { shapes }: Slide, index: number): Point {
  const shape = shapes.find(({ id }) => id === shapeId);
  if (shape) return { x: shape.left + shape.width, y: shape.top };
  return { x: left ?? corner.x + step * Math.max(index, 0), y: top ?? corner.y };
}

interface CommentMarkProps {
  readonly comment: SlideComment;
  readonly at: Point;
  readonly isOpen: boolean;
  readonly open: () => void;
  readonly move: (by: Point) => void;
}

function CommentMark({ comment, at, isOpen, open, move }: CommentMarkProps) {
  const [start, setStart] = useState<Point>();
  const [by, setBy] = useState<Point>({ x: 0, y: 0 });
  const isFixed = comment.shapeId !== undefined;
  const moved = (event: React.PointerEvent) =>
    start && !isFixed ? { x: event.clientX - start.x, y: event.clientY - start.y } : { x: 0, y: 0 };
  const end = (event: React.PointerEvent) => {
    if (!start) return;
    const far = moved(event);
    setStart(undefined);
    setBy({ x: 0, y: 0 });
    if (Math.hypot(far.x, far.y) > tremble) move(far);
    else open();
  };
  return (
    <button
      type="button"
      className="slide-comment-mark"
      aria-pressed={isOpen}
      aria-label={tr('Comment of {name}', { name: comment.author?.name ?? tr('Unknown') })}
      title={comment.text}
      style={{ translate: `${at.x + by.x}px ${at.y + by.y}px` }}
      onPointerDown={event => {
        event.currentTarget.setPointerCapture(event.pointerId);
        setStart({ x: event.clientX, y: event.clientY });
      }}
      onPointerMove={event => start && setBy(moved(event))}
      onPointerUp={end}
      onKeyDown={event => {
        if (event.key === 'Enter' || event.key === ' ') open();
      }}
    >
      <Icon name="Comment" />
    </button>
  );
}
