// The pane that leads from one misspelt word to the next, in every editor.
import { Button, Field, Input, Spinner } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { textLanguage, tr } from '#types/tr.ts';
import { languageName } from './language-name.ts';
import { firstMisspelt, speller } from './speller.ts';

export interface MisspeltWord {
  readonly word: string;
  readonly language: string;
}

/** What the pane asks of an editor. */
export interface SpellingWalk<Mistake extends MisspeltWord> {
  /** Selects the next misspelt word, which `first` finds among those still to come; nothing when there is none left. */
  next(first: typeof firstMisspelt): Promise<Mistake | undefined>;
  correct(mistake: Mistake, text: string): void | Promise<void>;
  showError(error: unknown): void;
}

/** F7 opens it. */
export const spellingPane = <Mistake extends MisspeltWord>(walk: () => SpellingWalk<Mistake>): SidePane => ({
  id: 'spelling',
  title: tr('Spelling'),
  icon: 'TextGrammarCheckmark',
  shortcut: 'F7',
  side: 'right',
  body: () => <SpellingPane begin={walk} />,
});

function uncheckedLanguages(met: ReadonlySet<string>): string | undefined {
  const languages = [...speller.unchecked.intersection(met)]
    .map(languageName)
    .filter(name => name !== undefined);
  if (languages.length === 0) return undefined;
  return tr('Text in {languages} isn’t checked: there is no dictionary for it.', {
    languages: new Intl.ListFormat(textLanguage()).format(languages),
  });
}

interface Step<Mistake> {
  readonly mistake: Mistake | undefined;
  readonly suggestions: readonly string[];
  readonly languages: ReadonlySet<string>;
}

function SpellingPane<Mistake extends MisspeltWord>({
  begin,
}: {
  readonly begin: () => SpellingWalk<Mistake>;
}) {
  const [walk] = useState(begin);
  const [step, setStep] = useState<Step<Mistake>>();
  const [typed, setTyped] = useState('');
  const goOn = () => {
    const next = async () => {
      const languages = new Set<string>();
      const mistake = await walk.next(words => {
        for (const { language } of words) languages.add(language);
        return firstMisspelt(words);
      });
      const suggestions = mistake ? await speller.suggestions(mistake.language, mistake.word) : [];
      setTyped(suggestions[0] ?? mistake?.word ?? '');
      setStep({ mistake, suggestions, languages });
    };
    next().catch(error => walk.showError(error));
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the pane begins to look when it opens
  useEffect(goOn, []);
  if (!step) return <Spinner size="tiny" label={tr('Checking…')} />;
  const { mistake, suggestions } = step;
  if (!mistake) {
    const unchecked = uncheckedLanguages(step.languages);
    return (
      <div className="spelling-pane">
        <p>{tr('No misspelt word is left.')}</p>
        {unchecked && <p>{unchecked}</p>}
        <Button onClick={goOn}>{tr('Check Again')}</Button>
      </div>
    );
  }
  const then = (work: () => void | Promise<void>) => () =>
    void Promise.resolve(work()).then(goOn, error => walk.showError(error));
  const change = then(() => walk.correct(mistake, typed));
  return (
    <div className="spelling-pane">
      <p className="misspelt">{mistake.word}</p>
      <Field label={tr('Change to')}>
        <Input
          value={typed}
          onChange={(_, { value }) => setTyped(value)}
          onKeyDown={event => event.key === 'Enter' && change()}
        />
      </Field>
      <div role="listbox" aria-label={tr('Suggestions')}>
        {suggestions.map(each => (
          <Button
            key={each}
            role="option"
            aria-selected={each === typed}
            appearance={each === typed ? 'secondary' : 'subtle'}
            onClick={() => setTyped(each)}
            onDoubleClick={change}
          >
            {each}
          </Button>
        ))}
        {suggestions.length === 0 && <p>{tr('No suggestions')}</p>}
      </div>
      <div className="spelling-buttons">
        <Button appearance="primary" disabled={typed === mistake.word} onClick={change}>
          {tr('Change')}
        </Button>
        <Button onClick={goOn}>{tr('Ignore Once')}</Button>
        <Button onClick={then(() => speller.ignore(mistake.word))}>{tr('Ignore All')}</Button>
        <Button onClick={then(() => speller.add(mistake.word))}>{tr('Add to Dictionary')}</Button>
      </div>
    </div>
  );
}
