// The field in which a comment is written. Ctrl+Enter posts it, Escape gives it up.
import { useLayoutEffect, useReducer, useRef } from 'react';
import { tr } from '#types/tr.ts';
import type { CommentDesk } from './comment-desk.ts';

interface WritingFieldProps {
  /** What it says while it is empty. */
  readonly prompt: string;
  /** Keeps what was typed while the field is out of sight. */
  readonly desk: CommentDesk;
  readonly draft: string;
  /** The text that is changed. */
  readonly before?: string;
  /** When it is begun, and not each time that it comes back into sight. */
  readonly takesKeyboard?: boolean;
  readonly post: (text: string) => void;
  readonly cancel?: () => void;
}

export function WritingField({
  prompt,
  desk,
  draft,
  before = '',
  takesKeyboard = false,
  post,
  cancel,
}: WritingFieldProps) {
  const { drafts, begun } = desk;
  const field = useRef<HTMLTextAreaElement>(null);
  const [, drawAgain] = useReducer((times: number) => times + 1, 0);
  const text = drafts.get(draft) ?? before;
  useLayoutEffect(() => {
    if (!takesKeyboard || begun.has(draft)) return;
    begun.add(draft);
    field.current?.focus({ preventScroll: true });
    field.current?.setSelectionRange(text.length, text.length);
  });
  const write = (next: string) => {
    desk.write(draft, next === before ? undefined : next);
    drawAgain();
  };
  const end = () => {
    begun.delete(draft);
    write(before);
  };
  const giveUp = () => {
    end();
    cancel?.();
  };
  const isReady = text.trim() !== '' && text !== before;
  const finish = () => {
    if (!isReady) return;
    end();
    post(text.trimEnd());
  };
  return (
    <div className="comment-writing" data-empty={text === '' && !cancel}>
      <textarea
        ref={field}
        rows={1}
        value={text}
        placeholder={prompt}
        aria-label={prompt}
        onChange={event => write(event.target.value)}
        onKeyDown={event => {
          if (event.nativeEvent.isComposing) return;
          if (event.key === 'Escape') giveUp();
          else if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) finish();
          else return;
          event.preventDefault();
          event.stopPropagation();
        }}
      />
      <div className="comment-actions">
        <button type="button" className="comment-post" disabled={!isReady} onClick={finish}>
          {before ? tr('Save') : tr('Post')}
        </button>
        <button type="button" onClick={giveUp}>
          {tr('Cancel')}
        </button>
      </div>
    </div>
  );
}
