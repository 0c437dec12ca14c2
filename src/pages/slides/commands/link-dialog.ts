// Asks where a link leads: to an address, to a slide, from slide to slide, or to a custom show.
import type { SlideLink } from '#drawing/model/links.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { openLink } from '#pages/shared/dialogs/link-dialog.ts';
import { type LinkScope, linkKeys } from '#pages/slides/shapes/pointer/links.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { toldSlide } from '#pages/slides/stage/told-slide.ts';
import { changeCharacters, textLookOf } from '#pages/slides/typing/text-format.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

type Jump = Extract<SlideLink, { readonly kind: 'jump' }>['jump'];

const jumps: readonly (readonly [Jump, string])[] = [
  ['nextslide', tr('Next Slide')],
  ['previousslide', tr('Previous Slide')],
  ['firstslide', tr('First Slide')],
  ['lastslide', tr('Last Slide')],
  ['lastslideviewed', tr('Last Slide Viewed')],
  ['endshow', tr('End of Slide Show')],
];

/** The link of the selected text, or else that of the selected shape. */
function currentLink(view: SlideTools, scope: LinkScope): SlideLink | undefined {
  const key = linkKeys[scope];
  if (!view.typing.open) return view.selected[0]?.[key];
  return (textLookOf(view)?.characters as Partial<Record<typeof key, SlideLink>> | undefined)?.[key];
}

function setLink(view: SlideTools, scope: LinkScope, link: SlideLink | null): void {
  const name = link ? tr('Insert Link') : tr('Remove Link');
  const { slide, selected } = view;
  if (view.typing.open) {
    const look = { [linkKeys[scope]]: link ?? undefined };
    changeCharacters(view, name, () => look as Partial<CharacterLook>);
    return;
  }
  const operations = selected.map(
    ({ id }): DeckOperation => ({
      type: 'shape.hyperlink',
      slideIndex: slide?.index ?? 0,
      shapeId: String(id),
      scope,
      link,
    }),
  );
  void view.edit(operations, { name });
}

/** Where a link can lead within the presentation; the texts stand for links in the list of the dialog. */
function placesOf({ editor }: SlideTools): readonly { readonly label: string; readonly link: SlideLink }[] {
  const { slides, customShows = [] } = editor.deck;
  return [
    ...slides.map(slide => ({
      label: toldSlide(slide),
      link: { kind: 'slide', slideIndex: slide.index } as const,
    })),
    ...jumps.map(([jump, label]) => ({ label, link: { kind: 'jump', jump } as const })),
    ...customShows.map(({ id, name }) => ({
      label: tr('Custom show: {name}', { name }),
      link: { kind: 'customShow', showId: id } as const,
    })),
  ];
}

/** `hover` links are followed by whoever points at them during a show. */
export function openLinkDialog(view: SlideTools, scope: LinkScope): void {
  const { tooltip = '', ...before }: Partial<SlideLink> = currentLink(view, scope) ?? {};
  const places = placesOf(view).map(({ label, link }) => ({ label, value: JSON.stringify(link) }));
  const value = JSON.stringify(before);
  openLink(
    view,
    {
      isNew: before.kind === undefined,
      address: before.kind === 'url' ? (before.url ?? '') : '',
      place: places.some(place => place.value === value) ? value : '',
      places,
      tip: tooltip,
    },
    ({ to, tip }) => {
      const link: SlideLink = 'place' in to ? JSON.parse(to.place) : { kind: 'url', url: to.address };
      setLink(view, scope, { ...link, ...(tip && { tooltip: tip }) });
    },
    () => setLink(view, scope, null),
  );
}
