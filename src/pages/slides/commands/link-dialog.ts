// Asks where a link leads: to an address, or to a slide of the presentation.
import type { SlideLink } from '#drawing/model/links.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { openLink } from '#pages/shared/dialogs/link-dialog.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { changeCharacters, textLookOf } from '#pages/slides/typing/text-format.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

/** The link of the selected text, or else that of the selected shape. */
function currentLink(view: SlidesView): SlideLink | undefined {
  if (!view.typing.open) return view.selected[0]?.hyperlink;
  return (textLookOf(view)?.characters as { readonly hyperlink?: SlideLink } | undefined)?.hyperlink;
}

function setLink(view: SlidesView, link: SlideLink | null): void {
  const name = link ? tr('Insert Link') : tr('Remove Link');
  const { slide, selected } = view;
  if (view.typing.open) {
    changeCharacters(view, name, () => ({ hyperlink: link ?? undefined }) as Partial<CharacterLook>);
    return;
  }
  const operations = selected.map(
    ({ id }): DeckOperation => ({
      type: 'shape.hyperlink',
      slideIndex: slide?.index ?? 0,
      shapeId: String(id),
      scope: 'click',
      link,
    }),
  );
  void view.edit(name, operations);
}

export function openLinkDialog(view: SlidesView): void {
  const before = currentLink(view);
  openLink(
    view,
    {
      isNew: before === undefined,
      address: before?.kind === 'url' ? before.url : '',
      place: before?.kind === 'slide' ? String(before.slideIndex) : '',
      places: view.editor.deck.slides.map(({ index }) => ({
        value: String(index),
        label: tr('Slide {number}', { number: index + 1 }),
      })),
    },
    ({ to }) =>
      setLink(
        view,
        'place' in to ? { kind: 'slide', slideIndex: Number(to.place) } : { kind: 'url', url: to.address },
      ),
    () => setLink(view, null),
  );
}
