// Review ▸ Translate: the texts of the selection or of slides, in another language.
import { kestro } from '#bridge/kestro.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { withProgress } from '#pages/output/with-progress.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { large } from '#pages/shared/commands/ribbon-controls.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { languageChoices } from '#pages/shared/dialogs/language-choices.ts';
import { targetsOn } from '#pages/slides/commands/slide-find.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { selectedTargets } from '#pages/slides/typing/text-format.ts';
import { linesOf, type TextTarget, writtenText } from '#pages/slides/typing/text-target.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { markedText, translatedLine } from './marked-text.ts';

/** A text on a slide by its names, since slides change while a model is at work. */
interface Place {
  readonly slide: number;
  readonly target: TextTarget;
}

const scopes = [
  ['selection', tr('Selected text')],
  ['slides', tr('Selected slides')],
  ['all', tr('All slides')],
] as const;
type Scope = (typeof scopes)[number][0];

function placesOf(view: SlidesView, scope: Scope): readonly Place[] {
  const { open } = view.typing;
  const on = (slide: Slide) => targetsOn(slide).map(target => ({ slide: slide.index, target }));
  if (scope === 'all') return view.deck.slides.flatMap(on);
  if (scope === 'slides') return view.slideSelection.flatMap(index => on(view.deck.slides[index]!));
  return (open ? [open] : selectedTargets(view)).map(({ shape, cell }) => ({
    slide: view.current,
    target: { shape, cell },
  }));
}

export const translateCommands = commandTable(
  (view: SlidesView) => ({ view, enabled: !view.readOnly && view.count > 0 }),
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

function openTranslation(view: SlidesView): void {
  const offered = scopes.filter(([scope]) => scope !== 'selection' || placesOf(view, scope).length > 0);
  const languages = languageChoices(undefined);
  const usual = { language: languages[0]!.value, scope: offered[0]![0] };
  const fields = [
    { id: 'language', label: tr('Into'), kind: 'choice', value: usual.language, choices: languages },
    {
      id: 'scope',
      label: tr('What'),
      kind: 'choice',
      value: usual.scope,
      choices: offered.map(([value, label]) => ({ value, label })),
    },
  ] as const;
  openForm(view, tr('Translate'), [{ fields }], changed => {
    const { language, scope } = { ...usual, ...changed };
    return translate(view, placesOf(view, scope as Scope), String(language));
  });
}

/** Texts go to the model in parts, so that a long presentation shows how far it is and can be stopped. */
const textsAtOnce = 40;

async function translate(view: SlidesView, places: readonly Place[], language: string): Promise<void> {
  const lines = places.flatMap(({ target }) => linesOf(target));
  const texts = [...new Set(lines.flatMap(line => markedText(line) ?? []))];
  const translations = await withProgress(view.openDialog.bind(view), tr('Translating…'), (tell, signal) =>
    askFor(texts, language, tell, signal),
  );
  if (translations.size === 0) return;
  const crowded = write(view, places, translations, language);
  const missing = texts.length - translations.size;
  const told = [
    ...(missing > 0 ? [tr('Texts that stayed as they were: {count}', { count: missing })] : []),
    ...(crowded.length > 0 ? [tr('These texts no longer fit their shapes:'), ...crowded] : []),
  ];
  if (told.length === 0) return;
  await view.host.ask({ message: tr('Translated'), detail: told.join('\n'), buttons: [tr('OK')] });
}

async function askFor(
  texts: readonly string[],
  language: string,
  tell: (share: number) => void,
  signal: AbortSignal,
): Promise<ReadonlyMap<string, string>> {
  const translations = new Map<string, string>();
  for (let at = 0; at < texts.length && !signal.aborted; at += textsAtOnce) {
    const part = texts.slice(at, at + textsAtOnce);
    const answers = await kestro().request(IPC.translateTexts, { texts: part, language });
    for (const [place, answer] of answers.entries()) if (answer) translations.set(part[place]!, answer);
    tell(Math.min(1, (at + textsAtOnce) / texts.length));
  }
  // Whoever stops it wants the texts as they were.
  return signal.aborted ? new Map() : translations;
}

/** One step for undo. Answers which texts are too long for their shapes now. */
function write(
  view: SlidesView,
  places: readonly Place[],
  translations: ReadonlyMap<string, string>,
  language: string,
): readonly string[] {
  const slides = [...view.deck.slides];
  const operations: DeckOperation[] = [];
  const changed = new Map<string, readonly [slide: number, shape: number]>();
  for (const { slide: index, target } of places) {
    const slide = slides[index];
    const shape = slide?.shapes.find(({ id }) => id === target.shape.id);
    if (!slide || !shape) continue;
    const now = { shape, cell: target.cell };
    const before = linesOf(now);
    const after = before.map(line => translated(line, translations, language));
    if (after.every((line, at) => line === before[at])) continue;
    const written = writtenText(view, slide, now, after);
    const swap = (each: SlideShape) => (each === shape ? written.shape : each);
    slides[index] = { ...slide, shapes: slide.shapes.map(swap) };
    operations.push(...written.operations);
    changed.set(`${index} ${shape.id}`, [index, shape.id]);
  }
  void view.edit(tr('Translate'), operations, { foreseen: { ...view.deck, slides } });
  return [...changed.values()].flatMap(([index, id]) => {
    const slide = slides[index]!;
    const shape = slide.shapes.find(each => each.id === id)!;
    if (!isCrowded(view, slide, shape)) return [];
    return [tr('Slide {number}: {name}', { number: index + 1, name: shape.name })];
  });
}

function translated(
  line: SlideTextLine,
  translations: ReadonlyMap<string, string>,
  language: string,
): SlideTextLine {
  const text = markedText(line);
  const translation = text === undefined ? undefined : translations.get(text);
  return translation === undefined ? line : translatedLine(line, translation, language);
}

/** Tables and shapes that grow with their text always have room for it. */
function isCrowded(view: SlidesView, slide: Slide, shape: SlideShape): boolean {
  if (shape.tableData || shape.autoSize === 'SHAPE_TO_FIT_TEXT') return false;
  return view.session.text(slide, shape).fittedHeight > shape.height + 1;
}
