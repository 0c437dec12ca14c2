// The find bar over a document, the same for every editor.
import { Button, Checkbox, Input } from '@fluentui/react-components';
import { type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from 'react';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { tr } from '#types/tr.ts';
import type { FindState } from './find-state.ts';

/** What was last typed there: the bar comes and goes, and Replace All with nothing would delete every match. */
let lastReplacement = '';

/**
 * Only the replacement text is kept here; all else lives in `find`. Fields and boxes send a whole
 * new query through `find.search`, and the bar shows what the next record says. The line for a
 * replacement is there only with `replaces`, and the list only when it has entries.
 */
export function FindBar({ find }: { readonly find: FindState }) {
  const { query, matches, current, replaces } = find;
  const [replacement, setReplacement] = useState(lastReplacement);
  const input = useRef<HTMLInputElement>(null);
  const other = useRef<HTMLInputElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each time that somebody asks for the bar
  useEffect(() => {
    input.current?.focus();
    // With the old text selected, the first letter typed takes its place.
    input.current?.select();
  }, [find.asked]);
  // The button that was pressed may be of no use afterwards, and would keep the keys.
  const replaceAll = () => {
    find.replaceAll(replacement);
    input.current?.focus();
  };
  // Hears the keys of the whole bar as they bubble up, so Enter has to be told apart by its
  // target: on a button it presses that button and must not step as well.
  const keys = (event: KeyboardEvent) => {
    if (event.key === 'Escape') find.close();
    if (event.key === 'Enter' && event.target === input.current) find.step(event.shiftKey ? -1 : 1);
    // Without matches Enter does nothing here, just as the Replace button is disabled then.
    if (event.key === 'Enter' && event.target === other.current && matches) find.replace(replacement);
    // From one text to the other, past the buttons between them.
    const [from, to] = event.shiftKey ? [other, input] : [input, other];
    // Only Tab in the search field and Shift+Tab in the replacement field are taken over; from
    // anywhere else Tab keeps its usual order. While the replacement line isn't shown,
    // `to.current` is null and Tab is left alone too.
    if (event.key !== 'Tab' || event.target !== from.current || !to.current) return;
    // Otherwise the browser would move the focus once more, on from the field that gets it here.
    event.preventDefault();
    to.current.focus();
    to.current.select();
  };
  // Whoever types a text and clicks a button goes on typing in the text.
  const keepKeys = (event: MouseEvent<HTMLElement>) => {
    // `currentTarget` is the bar itself, while `target` may be the icon inside a button, hence the
    // `closest` below.
    const isTyping = event.currentTarget.contains(document.activeElement);
    // This keeps the focus where it is; the click still follows, so the button does its work.
    if (isTyping && (event.target as Element).closest('button')) event.preventDefault();
  };
  // With 7 matches the count reads "– / 7" while `current` is 0, and "3 / 7" at the third; an
  // empty search text leaves it blank. The list counts from 0 and `current` from 1, so its entry
  // at index 2 is the one marked then.
  return (
    <search className="find-bar" onKeyDown={keys} onMouseDown={keepKeys} data-region aria-label={tr('Find')}>
      <div>
        <Input
          ref={input}
          size="small"
          autoFocus
          aria-label={tr('Find')}
          placeholder={tr('Find')}
          value={query.text}
          onChange={(_, { value }) => find.search({ ...query, text: value })}
          contentBefore={<Icon name="Search" />}
        />
        <output className="find-count" aria-live="polite">
          {query.text && (matches ? `${current || '–'} / ${matches}` : tr('None found'))}
        </output>
        <IconButton
          icon="ChevronUp"
          label={tr('Previous match')}
          disabled={!matches}
          run={() => find.step(-1)}
        />
        <IconButton
          icon="ChevronDown"
          label={tr('Next match')}
          disabled={!matches}
          run={() => find.step(1)}
        />
        <IconButton icon="Dismiss" label={tr('Close')} run={() => find.close()} />
      </div>
      {replaces && (
        <div>
          <Input
            ref={other}
            size="small"
            aria-label={tr('Replace with')}
            placeholder={tr('Replace with')}
            value={replacement}
            onChange={(_, { value }) => {
              // The state redraws the field, but goes when the bar does; this copy is the first
              // value of the next bar.
              lastReplacement = value;
              setReplacement(value);
            }}
          />
          <Button size="small" disabled={!matches} onClick={() => find.replace(replacement)}>
            {tr('Replace')}
          </Button>
          <Button size="small" disabled={!matches} onClick={replaceAll}>
            {tr('Replace All')}
          </Button>
        </div>
      )}
      <div>
        <Checkbox
          label={tr('Match case')}
          checked={query.matchCase}
          onChange={(_, { checked }) => find.search({ ...query, matchCase: checked === true })}
        />
        <Checkbox
          label={tr('Whole words')}
          checked={query.wholeWords}
          onChange={(_, { checked }) => find.search({ ...query, wholeWords: checked === true })}
        />
        {find.choices?.map(({ label, checked, toggle }) => (
          <Checkbox key={label} label={label} checked={checked} onChange={toggle} />
        ))}
      </div>
      {find.list && find.list.length > 0 && (
        <ul className="find-list" aria-label={tr('Matches')}>
          {find.list.map(({ place, text }, index) => (
            <li key={place}>
              <button type="button" aria-current={index + 1 === current} onClick={() => find.choose?.(index)}>
                <span>{place}</span>
                <span>{text}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </search>
  );
}

/**
 * The button shows no text, so its label goes in as the title, which gives it both a tooltip and a
 * name for screen readers. Without `disabled` it can be pressed at any time, as Close can.
 */
function IconButton({
  icon,
  label,
  disabled,
  run,
}: {
  readonly icon: string;
  readonly label: string;
  readonly disabled?: boolean;
  readonly run: () => void;
}) {
  return (
    <Button
      size="small"
      appearance="subtle"
      icon={<Icon name={icon} />}
      title={label}
      disabled={disabled}
      onClick={run}
    />
  );
}
