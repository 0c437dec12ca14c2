// A message with its buttons, in their order.
import { useEffect, useRef } from 'react';
import type { MessageBox } from '#shared/dialogs.ts';

export function Message({ box, onAnswer }: { box: MessageBox; onAnswer: (button: number) => void }) {
  const first = useRef<HTMLButtonElement>(null);
  const primary = box.default ?? 0;
  const cancel = box.cancel ?? box.buttons.length - 1;
  useEffect(() => {
    first.current?.focus();
    const dismiss = (event: KeyboardEvent) => event.key === 'Escape' && onAnswer(cancel);
    addEventListener('keydown', dismiss);
    return () => removeEventListener('keydown', dismiss);
  }, [cancel, onAnswer]);
  return (
    <main role="alertdialog" aria-labelledby="message" aria-describedby="detail">
      <h1 id="message">{box.message}</h1>
      {box.detail && <p id="detail">{box.detail}</p>}
      <footer>
        {box.buttons.map((label, place) => (
          <button
            key={label}
            type="button"
            ref={place === primary ? first : undefined}
            className={place === primary ? 'primary' : undefined}
            onClick={() => onAnswer(place)}
          >
            {label}
          </button>
        ))}
      </footer>
    </main>
  );
}
