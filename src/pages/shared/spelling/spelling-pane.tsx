// The pane that leads from one misspelt word to the next, in every editor.
import { Button, Field, Input, Spinner } from '@fluentui/react-components';
import { useCallback, useEffect, useRef, useState } from 'react';
import { OptionList } from '#pages/shared/dialogs/option-list.tsx';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { say } from '#pages/shared/surface/say.ts';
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
  /** The pane is closed. */
  end?(): void;
  showError(error: unknown): void;
}

/** F7 opens it, and leads on to the next word. */
export function spellingPane<Mistake extends MisspeltWord>(walk: () => SpellingWalk<Mistake>): SidePane {
  const next: NextWord = {};
  return {
    id: 'spelling',
    title: tr('Spelling'),
    icon: 'TextGrammarCheckmark',
    shortcut: nextKey,
    side: 'right',
    body: () => <SpellingPane begin={walk} next={next} />,
    again: () => next.go?.(),
  };
}

const nextKey = 'F7';

/** What an open pane does for the key. */
interface NextWord {
  go?: () => void;
}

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

/** Who doesn't see the pane hears which word it came to, and what it would become. */
function tellStep({ mistake, suggestions: [first] }: Step<MisspeltWord>): void {
  if (!mistake) say(tr('No misspelt word is left.'));
  else if (first === undefined) say(tr('{word}: no suggestions', { word: mistake.word }));
  else say(tr('{word}: change to {suggestion}?', { word: mistake.word, suggestion: first }));
}

function SpellingPane<Mistake extends MisspeltWord>({
  begin,
  next,
}: {
  readonly begin: () => SpellingWalk<Mistake>;
  readonly next: NextWord;
}) {
  const [walk] = useState(begin);
  const [step, setStep] = useState<Step<Mistake>>();
  const pane = useRef<HTMLDivElement>(null);
  const isBusy = useRef(false);
  /** Does what was chosen for a word, then looks for the next one. Keys that come meanwhile are for no word. */
  const goOn = useCallback(
    async (work?: () => void | Promise<void>) => {
      if (isBusy.current) return;
      isBusy.current = true;
      try {
        await work?.();
        const found = await nextStep(walk);
        setStep(found);
        tellStep(found);
      } catch (error) {
        walk.showError(error);
      } finally {
        isBusy.current = false;
      }
    },
    [walk],
  );
  useEffect(() => {
    next.go = () => {
      focusIn(pane.current!);
      void goOn();
    };
    focusIn(pane.current!);
    void goOn();
    return () => {
      delete next.go;
      walk.end?.();
    };
  }, [next, goOn, walk]);
  useEffect(() => {
    // What had the keyboard may have gone with the last word: the next key would be for the document. Who clicked into
    // that meanwhile is typing there.
    const { activeElement } = document;
    if (step && (activeElement === document.body || activeElement === pane.current)) focusIn(pane.current!);
  }, [step]);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the key is for whatever has the keyboard in the pane
    <div
      className="spelling-pane"
      ref={pane}
      tabIndex={-1}
      onKeyDown={event => {
        if (event.key !== nextKey) return;
        event.preventDefault();
        event.stopPropagation();
        void goOn();
      }}
    >
      {!step ? (
        <Spinner size="tiny" label={tr('Checking…')} />
      ) : step.mistake ? (
        <FoundWord step={step} mistake={step.mistake} walk={walk} goOn={goOn} />
      ) : (
        <NothingLeft languages={step.languages} again={goOn} />
      )}
    </div>
  );
}

async function nextStep<Mistake extends MisspeltWord>(walk: SpellingWalk<Mistake>): Promise<Step<Mistake>> {
  const languages = new Set<string>();
  const mistake = await walk.next(words => {
    for (const { language } of words) languages.add(language);
    return firstMisspelt(words);
  });
  const suggestions = mistake ? await speller.suggestions(mistake.language, mistake.word) : [];
  return { mistake, suggestions, languages };
}

/** A control of the pane that has the keyboard keeps it; while there is none, the pane itself has it. */
function focusIn(pane: HTMLElement): void {
  const { activeElement } = document;
  if (activeElement !== pane && pane.contains(activeElement)) return;
  (pane.querySelector<HTMLElement>('input, button') ?? pane).focus();
}

function NothingLeft({
  languages,
  again,
}: {
  readonly languages: ReadonlySet<string>;
  readonly again: () => Promise<void>;
}) {
  const unchecked = uncheckedLanguages(languages);
  return (
    <>
      <p>{tr('No misspelt word is left.')}</p>
      {unchecked && <p>{unchecked}</p>}
      <Button onClick={() => void again()}>{tr('Check Again')}</Button>
    </>
  );
}

function FoundWord<Mistake extends MisspeltWord>({
  step,
  mistake,
  walk,
  goOn,
}: {
  readonly step: Step<Mistake>;
  readonly mistake: Mistake;
  readonly walk: SpellingWalk<Mistake>;
  readonly goOn: (work?: () => void | Promise<void>) => Promise<void>;
}) {
  const { word } = mistake;
  const { suggestions } = step;
  // The controls stay from word to word, so that the keyboard does: only what was typed goes.
  const [own, setOwn] = useState<{ readonly step: Step<Mistake>; readonly text: string }>();
  const typed = own?.step === step ? own.text : (suggestions[0] ?? word);
  const setTyped = (text: string) => setOwn({ step, text });
  const change = () => void goOn(() => walk.correct(mistake, typed));
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    // What somebody types takes the place of what is suggested for this word.
    if (step.mistake && document.activeElement === field.current) field.current?.select();
  }, [step]);
  return (
    <>
      <p className="misspelt">{word}</p>
      <Field label={tr('Change to')}>
        <Input
          input={{ ref: field }}
          value={typed}
          onFocus={({ target }) => target.select()}
          onChange={(_, { value }) => setTyped(value)}
          onKeyDown={event => event.key === 'Enter' && change()}
        />
      </Field>
      <OptionList aria-label={tr('Suggestions')}>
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
      </OptionList>
      <div className="spelling-buttons">
        <Button appearance="primary" disabledFocusable={typed === word} onClick={change}>
          {tr('Change')}
        </Button>
        <Button onClick={() => void goOn()}>{tr('Ignore Once')}</Button>
        <Button onClick={() => void goOn(() => speller.ignore(word))}>{tr('Ignore All')}</Button>
        <Button onClick={() => void goOn(() => speller.add(word))}>{tr('Add to Dictionary')}</Button>
      </div>
    </>
  );
}
