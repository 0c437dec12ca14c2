// Review ▸ Translate: the texts of the selection or of slides, in another language.
import { kestro } from '#bridge/kestro.ts';
import { withProgress } from '#pages/output/with-progress.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { large } from '#pages/shared/commands/ribbon-controls.ts';
import { choicesOf } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { languageChoices } from '#pages/shared/dialogs/language-choices.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { targetsOn } from '#pages/slides/typing/all-texts.ts';
import { selectedTargets } from '#pages/slides/typing/text-format.ts';
import { linesOf } from '#pages/slides/typing/text-target.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { hasWords, markedText } from './marked-text.ts';
import { framesOf, holdsTexts, notesOf, type OtherTexts } from './other-texts.ts';
import { type Place, writeTranslations } from './write-translations.ts';

/**
 * The order counts: the first scope that is offered is the one chosen when the form opens.
 */
const scopes = [
  ['selection', tr('Selected text')],
  ['slides', tr('Selected slides')],
  ['all', tr('All slides')],
] as const;
type Scope = (typeof scopes)[number][0];

/**
 * A text that is open for typing goes before the selected shapes, and both are on the current
 * slide. The other scopes take each target on their slides.
 */
function placesOf(view: SlideRooms, scope: Scope): readonly Place[] {
  const { open } = view.typing;
  const on = (slide: Slide) => targetsOn(slide).map(target => ({ slide: slide.index, target }));
  if (scope === 'all') return view.deck.slides.flatMap(on);
  if (scope === 'slides') return view.slideSelection.flatMap(index => on(view.deck.slides[index]!));
  return (open ? [open] : selectedTargets(view)).map(({ shape, cell }) => ({
    slide: view.current,
    target: { shape, cell },
  }));
}

/** With the notes of whole slides. */
async function otherTexts(view: SlideRooms, scope: Scope): Promise<readonly OtherTexts[]> {
  const { slide, deck, slideSelection, selected } = view;
  // A selection covers the charts and diagrams among the selected shapes, but not the notes.
  if (scope === 'selection') return slide ? framesOf(view, [[slide, selected]]) : [];
  const slides = scope === 'all' ? deck.slides : slideSelection.map(index => deck.slides[index]!);
  const frames = await framesOf(
    view,
    slides.map(each => [each, each.shapes]),
  );
  return [...frames, ...slides.flatMap(notesOf)];
}

export const translateCommands = commandTable(
  (view: SlideRooms) => ({ view, enabled: !view.readOnly && view.count > 0 }),
  [
    {
      id: 'review.translate',
      label: tr('Translate…'),
      icon: 'Translate',
      run: ({ view }) => openTranslation(view),
    },
  ],
  { ribbon: { review: [{ label: tr('Language'), controls: [large('review.translate')] }] } },
);

function openTranslation(view: SlideRooms): void {
  // Without a text, chart or diagram in the selection, its scope isn't offered, and the form
  // begins with the selected slides.
  const hasSelection = placesOf(view, 'selection').length > 0 || view.selected.some(holdsTexts);
  const offered = scopes.filter(([scope]) => scope !== 'selection' || hasSelection);
  const languages = languageChoices(undefined);
  // Nobody wants a text in the language that it has.
  const own = view.slide?.shapes.flatMap(({ textLines = [] }) => textLines).find(({ lang }) => lang)?.lang;
  // Languages are compared without their region, so for a slide in `en-US` the form doesn't
  // propose `en-GB`. If no line on the slide tells its language, the first of the list is
  // proposed.
  const family = (language = '') => language.split('-')[0];
  const other = languages.find(({ value }) => family(value) !== family(own)) ?? languages[0]!;
  const usual = { language: other.value, scope: offered[0]![0] };
  const fields = [
    { id: 'language', label: tr('Into'), kind: 'choice', value: usual.language, choices: languages },
    {
      id: 'scope',
      label: tr('What'),
      kind: 'choice',
      value: usual.scope,
      choices: choicesOf(offered),
    },
  ] as const;
  openForm(view, tr('Translate'), [{ fields }], changed => {
    // What the form reports is laid over the values it began with, so a field that it leaves out
    // still has one.
    const { language, scope } = { ...usual, ...changed };
    return translate(view, scope as Scope, String(language));
  });
}

/** Texts go to the model in parts, so that a long presentation shows how far it is and can be stopped. */
const textsAtOnce = 40;

/**
 * Gathers the texts, asks for their translations and only then writes them all at once. Until
 * `writeTranslations` runs the deck is untouched, which is why stopping needs no undoing.
 */
async function translate(view: SlideRooms, scope: Scope, language: string): Promise<void> {
  const places = placesOf(view, scope);
  const others = await otherTexts(view, scope);
  const lines = places.flatMap(({ target }) => linesOf(target));
  // The set asks for each text once, however often it occurs: a title that stands on ten slides is
  // one entry, and all ten places find its translation by the marked text. Paragraphs for which
  // `markedText` gives nothing drop out, as do texts of charts and notes without a letter.
  const texts = [
    ...new Set([
      ...lines.flatMap(line => markedText(line) ?? []),
      ...others.flatMap(other => other.texts.filter(hasWords)),
    ]),
  ];
  const translations = await withProgress(view.openDialog.bind(view), tr('Translating…'), (tell, signal) =>
    askFor(texts, language, tell, signal),
  );
  if (!translations) return;
  // With no answers at all, no edit is made, so there is no empty step to undo.
  const crowded =
    translations.size > 0 ? writeTranslations(view, { places, others }, { translations, language }) : [];
  // This counts distinct texts, not places: with 45 texts and 43 answers it is 2, even if one of
  // the two stands on several slides.
  const missing = texts.length - translations.size;
  const told = [
    ...(missing > 0 ? [tr('Texts that stayed as they were: {count}', { count: missing })] : []),
    ...(crowded.length > 0 ? [tr('These texts no longer fit their shapes:'), ...crowded] : []),
  ];
  // When each text has its translation and fits, nothing is said.
  if (told.length === 0) return;
  await view.host.ask({ message: tr('Translated'), detail: told.join('\n'), buttons: [tr('OK')] });
}

async function askFor(
  texts: readonly string[],
  language: string,
  tell: (share: number) => void,
  signal: AbortSignal,
): Promise<ReadonlyMap<string, string> | undefined> {
  const translations = new Map<string, string>();
  // 95 texts go as 40, 40 and 15. The signal is looked at only between the requests, so one that
  // is under way is still waited for when the user stops.
  for (let at = 0; at < texts.length && !signal.aborted; at += textsAtOnce) {
    const part = texts.slice(at, at + textsAtOnce);
    const answers = await kestro().request(IPC.translateTexts, { texts: part, language });
    // Answers belong to texts by position within their part. An empty one gets no entry, so its
    // text stays and counts as missing.
    for (const [place, answer] of answers.entries()) if (answer) translations.set(part[place]!, answer);
    // After the last part `at + textsAtOnce` can pass the end, as 120 does for 95 texts, so the
    // share is held at 1.
    tell(Math.min(1, (at + textsAtOnce) / texts.length));
  }
  // Whoever stops it wants the texts as they were.
  return signal.aborted ? undefined : translations;
}
