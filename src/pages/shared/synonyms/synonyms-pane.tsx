// The pane that shows English words in the place of the one at the caret.
import { Button, Input, Spinner } from '@fluentui/react-components';
import { useEffect, useState, useSyncExternalStore } from 'react';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { tr } from '#types/tr.ts';
import { readySynonyms, type Synonyms, writtenLike } from './synonyms.ts';

/** What the pane asks of an editor. */
export interface WordAtCaret {
  /** Nothing where no word is. */
  word(): string | undefined;
  /**
   * Called only while a word is at the caret, with the text already in that word's capitals.
   */
  replace(text: string): void;
  /** Calls after each change of the selection. */
  subscribe(changed: () => void): () => void;
}

/** Shift+F7 opens it. */
export const synonymsPane = (source: WordAtCaret): SidePane => ({
  id: 'synonyms',
  title: tr('Thesaurus'),
  icon: 'BookSearch',
  shortcut: 'Shift+F7',
  side: 'right',
  body: () => <SynonymsPane source={source} />,
});

/**
 * Keeps two words apart: `sought` is looked up and can be typed over, while `atCaret` is what a
 * click replaces and whose capitals it copies.
 */
function SynonymsPane({ source }: { readonly source: WordAtCaret }) {
  // The source calls at each change of the selection, but strings compare by value: the pane
  // renders anew only when the word differs. No word counts as an empty one.
  const atCaret = useSyncExternalStore(
    changed => source.subscribe(changed),
    () => source.word() ?? '',
  );
  const [synonyms, setSynonyms] = useState<Synonyms>();
  const [sought, setSought] = useState(atCaret);
  useEffect(() => {
    readySynonyms().then(setSynonyms, console.error);
  }, []);
  // A new word at the caret overwrites what was typed into the field.
  useEffect(() => setSought(atCaret), [atCaret]);
  // Stays below the hooks, which React needs in the same order at each rendering.
  if (!synonyms) return <Spinner size="tiny" label={tr('Loading…')} />;
  const senses = synonyms.of(sought);
  return (
    <div className="spelling-pane">
      <Input
        aria-label={tr('English word')}
        placeholder={tr('English word')}
        value={sought}
        onFocus={({ target }) => target.select()}
        onChange={(_, { value }) => setSought(value)}
      />
      {sought !== '' && senses.length === 0 && <p>{tr('No synonyms are known.')}</p>}
      {senses.map(({ part, synonyms: words }) => (
        <section key={words.join()} aria-label={partNames[part]}>
          <p className="sense">{partNames[part]}</p>
          {words.map(word => (
            <Button
              key={word}
              size="small"
              appearance="subtle"
              disabled={atCaret === ''}
              onClick={() => source.replace(writtenLike(word, atCaret))}
            >
              {word}
            </Button>
          ))}
        </section>
      ))}
    </div>
  );
}

/**
 * Keyed by the letters that the tables put first in each sense.
 */
const partNames: Readonly<Record<string, string>> = {
  n: tr('Noun'),
  v: tr('Verb'),
  a: tr('Adjective'),
  r: tr('Adverb'),
};
