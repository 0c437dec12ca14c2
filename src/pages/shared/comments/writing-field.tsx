// The field in which a comment is written. Ctrl+Enter posts it, Escape gives it up.
import { useLayoutEffect, useRef, useState } from 'react';
import { tr } from '#types/tr.ts';

interface WritingFieldProps {
  /** What it says while it is empty. */
  readonly prompt: string;
  /** Keeps what was typed while the field is out of sight. */
  readonly drafts: Map<string, string>;
  readonly draft: string;
  /** The text that is changed. */
  readonly before?: string;
  readonly takesKeyboard?: boolean;
  readonly post: (text: string) => void;
  readonly cancel?: () => void;
}

export function WritingField({
  prompt,
  drafts,
  draft,
  before = '',
  takesKeyboard = false,
  post,
  cancel,
}: WritingFieldProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  const [text, setText] = useState(drafts.get(draft) ?? before);
  useLayoutEffect(() => {
    if (!takesKeyboard) return;
    field.current?.focus({ preventScroll: true });
    field.current?.setSelectionRange(before.length, before.length);
  }, [takesKeyboard, before]);
  const write = (next: string) => {
    setText(next);
    if (next === before) drafts.delete(draft);
    else drafts.set(draft, next);
  };
  const giveUp = () => {
    write(before);
    drafts.delete(draft);
    cancel?.();
  };
  const isReady = text.trim() !== '' && text !== before;
  const finish = () => {
    if (!isReady) return;
    write('');
    drafts.delete(draft);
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
