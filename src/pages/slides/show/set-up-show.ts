// Asks how the presentation is to be shown: to whom, which slides, and whether it begins again by itself.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { type ShowSettings, usualShow } from '#pptx/deck-model/show-settings.ts';
import { tr } from '#types/tr.ts';

const kinds = [
  { value: 'speaker', label: tr('Presented by a speaker') },
  { value: 'browse', label: tr('Browsed by an individual') },
  { value: 'kiosk', label: tr('Running by itself, as at a kiosk') },
] as const;

/**
 * Fills the form from the deck's settings, or from the usual ones where it has none, and makes one
 * edit of the answer. Slides count from 0 in the deck and from 1 in the form.
 */
export function openShowSetup(view: SlideEditor): void {
  const { show = usualShow, customShows = [], slides } = view.deck;
  const { slides: chosen } = show;
  // With all slides or a custom show chosen, the two numbers still need values for when a person
  // turns to a range: they then begin as the whole deck.
  const range = chosen && 'from' in chosen ? chosen : { from: 0, to: slides.length - 1 };
  // A custom show is known by its id as text, beside the two fixed words; `Number` turns it back
  // below.
  const which = !chosen ? 'all' : 'from' in chosen ? 'range' : String(chosen.customShow);
  const number = (id: string, label: string, value: number) => ({
    id,
    label,
    kind: 'number' as const,
    value: value + 1,
    least: 1,
    most: slides.length,
    // The numbers belong only to a range of slides.
    when: (values: { readonly which?: unknown }) => values.which === 'range',
  });
  // What the answer is laid over: a field that `changed` leaves out keeps the value with which the
  // form opened.
  const before = { kind: show.kind, which, from: range.from + 1, to: range.to + 1 };
  openForm(
    view,
    tr('Set Up Slide Show'),
    [
      {
        label: tr('Show'),
        fields: [
          { id: 'kind', label: tr('Type'), kind: 'choice', value: show.kind, choices: kinds, isWide: true },
          { id: 'loops', label: tr('Repeat until Esc is pressed'), kind: 'switch', value: show.loops },
          {
            id: 'withoutAnimation',
            label: tr('Show without animation'),
            kind: 'switch',
            value: show.withoutAnimation,
          },
          {
            id: 'isManual',
            label: tr('Wait for a click on every slide'),
            kind: 'switch',
            value: show.isManual,
          },
        ],
      },
      {
        label: tr('Slides'),
        fields: [
          {
            id: 'which',
            label: tr('Show'),
            kind: 'choice',
            value: which,
            choices: [
              { value: 'all', label: tr('All slides') },
              { value: 'range', label: tr('Some slides') },
              ...customShows.map(({ id, name }) => ({
                value: String(id),
                label: tr('Custom show: {name}', { name }),
              })),
            ],
            isWide: true,
          },
          number('from', tr('From'), range.from),
          number('to', tr('To'), range.to),
        ],
      },
    ],
    changed => {
      const { which: now, from, to, ...stated } = { ...before, ...changed };
      // The ends may be given in either order: from 7 to 3 becomes 2 to 6, counted from 0.
      const ends = [Number(from) - 1, Number(to) - 1].sort((one, other) => one - other);
      const part =
        now === 'range'
          ? { from: ends[0]!, to: ends[1]! }
          : now === 'all'
            ? undefined
            : { customShow: Number(now) };
      // The old choice of slides is taken out first. For all slides nothing takes its place, and
      // spreading `show` whole would bring the old range back.
      const { slides: _, ...rest } = show;
      // Settings that the form doesn't have come through `rest` unchanged; `stated` goes over them
      // with the answers.
      const next = { ...rest, ...stated, ...(part && { slides: part }) } as ShowSettings;
      return view.edit([{ type: 'presentation.show', slideIndex: 0, show: next }]);
    },
  );
}
