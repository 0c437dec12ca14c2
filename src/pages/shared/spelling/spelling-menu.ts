// What a right click on a misspelt word offers above everything else.
import { type Command, command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import { speller } from './speller.ts';

const mostSuggestions = 5;

/** Commands in their order, for `openPopupMenu`; `correct` puts the chosen word in the place of the wrong one. */
export async function spellingMenu(
  { word, language }: { readonly word: string; readonly language: string },
  correct: (text: string) => void,
): Promise<readonly Command[]> {
  const suggestions = await speller.suggestions(language, word).catch(() => []);
  const offered = suggestions
    .slice(0, mostSuggestions)
    .map((text, at) => command(`spelling.change.${at}`, text, () => correct(text)));
  const nothing = command('spelling.nothing', tr('No suggestions'), () => {}, { enabled: false });
  return [
    ...(offered.length > 0 ? offered : [nothing]),
    command('spelling.ignore', tr('Ignore All'), () => speller.ignore(word)),
    command('spelling.add', tr('Add to Dictionary'), () => speller.add(word)),
  ];
}
