// Review ▸ Language: in which language text is checked, or that it isn't checked at all. An editor answers the questions
// of `LanguageSource` for what is selected in it.
import { type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import { type OpeningView, openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { tr } from '#types/tr.ts';
import { usualLanguage } from './checked-words.ts';
import { languageName } from './language-name.ts';
import { speller } from './speller.ts';

export interface TextLanguage {
  /** A tag such as "de-DE". */
  readonly language: string;
  readonly isChecked: boolean;
}

export interface LanguageSource {
  readonly view: OpeningView;
  /** False where nothing with text is selected. */
  readonly enabled: boolean;
  readonly now: Partial<TextLanguage>;
  readonly change: (step: string, change: Partial<TextLanguage>) => void;
}

const offered = (
  'cs-CZ da-DK de-AT de-CH de-DE el-GR en-AU en-CA en-GB en-US es-ES es-MX fi-FI fr-CA fr-CH fr-FR hu-HU it-IT ' +
  'ja-JP ko-KR nb-NO nl-BE nl-NL pl-PL pt-BR pt-PT ro-RO ru-RU sv-SE tr-TR uk-UA zh-CN zh-TW'
).split(' ');

export const languageCommands: CommandTable<LanguageSource> = commandTable(
  (source: LanguageSource) => ({ source, enabled: source.enabled }),
  [
    {
      id: 'review.language',
      label: tr('Language…'),
      icon: 'LocalLanguage',
      run: ({ source }) => askForLanguage(source),
    },
  ],
);

async function askForLanguage({ view, now, change }: LanguageSource): Promise<void> {
  const { language = usualLanguage, isChecked = true } = now;
  openForm(
    view,
    tr('Language'),
    [
      {
        fields: [
          {
            id: 'language',
            label: tr('The selected text is in'),
            kind: 'choice',
            value: language,
            choices: await namedLanguages(language),
          },
          { id: 'isChecked', label: tr('Check its spelling'), kind: 'switch', value: isChecked },
        ],
      },
    ],
    // Of a text in several languages only the first one shows: whoever agrees to that means it for all.
    changed => change(tr('Language'), 'isChecked' in changed ? changed : { language, ...changed }),
  );
}

/** By name, and with a word about those that nobody here can check. */
async function namedLanguages(present: string) {
  const tags = [...new Set([present, ...offered])];
  const known = await Promise.all(tags.map(tag => speller.knows(tag).catch(() => false)));
  const choices = tags.map((value, at) => {
    const name = languageName(value) ?? value;
    return { value, label: known[at] ? name : tr('{name} (not checked: no dictionary)', { name }) };
  });
  return choices.toSorted((a, b) => a.label.localeCompare(b.label));
}
