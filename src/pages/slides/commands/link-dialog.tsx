// Asks where a link leads: to an address, or to a slide of the presentation.
import { Button, Field, Input, Select } from '@fluentui/react-components';
import { useState } from 'react';
import type { SlideLink } from '#drawing/model/links.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { changeCharacters, textLookOf } from '#pages/slides/typing/text-format.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

/** The link of the selected text, or else that of the selected shape. */
function currentLink(view: SlidesView): SlideLink | undefined {
  // Without open text, the first selected shape speaks for the whole selection; with nothing
  // selected there is no link.
  if (!view.typing.open) return view.selected[0]?.hyperlink;
  // While text is open, the link of the shape around it is not consulted, even if the text has
  // none.
  return (textLookOf(view)?.characters as { readonly hyperlink?: SlideLink } | undefined)?.hyperlink;
}

/**
 * Null removes the link. With text open the change goes onto its characters; otherwise each
 * selected shape gets an operation of its own, sent together as one edit.
 */
function setLink(view: SlidesView, link: SlideLink | null): void {
  const name = link ? tr('Insert Link') : tr('Remove Link');
  const { slide, selected } = view;
  if (view.typing.open) {
    // The look of characters has undefined for no link, while the shape operation further down
    // takes the null as it is.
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

/** What a person types without `https://` is an address all the same. */
function addressOf(text: string): string {
  const address = text.trim();
  // Text that already starts with a scheme, a letter and then letters, digits, plus, dot or minus
  // up to a colon, stays as typed.
  if (/^[a-z][a-z\d+.-]*:/i.test(address)) return address;
  // One @ with something on both sides, and neither blanks nor slashes, makes a mail address. With
  // a slash or a second @ the text gets the https form instead.
  return /^[^\s@/]+@[^\s@/]+$/.test(address) ? `mailto:${address}` : `https://${address}`;
}

export function openLinkDialog(view: SlidesView): void {
  const before = currentLink(view);
  view.openDialog(() => <LinkDialog view={view} before={before} />);
}

function LinkDialog({ view, before }: { readonly view: SlidesView; readonly before: SlideLink | undefined }) {
  const [address, setAddress] = useState(before?.kind === 'url' ? before.url : '');
  // Held as text because options have text values: slide index 0 becomes '0', which differs from
  // the empty value of None, so the first slide can be chosen too.
  const [slide, setSlide] = useState(before?.kind === 'slide' ? String(before.slideIndex) : '');
  // A chosen slide wins over the address, whose field is then disabled but keeps its text for a
  // return to None.
  const agree = () =>
    setLink(
      view,
      slide === '' ? { kind: 'url', url: addressOf(address) } : { kind: 'slide', slideIndex: Number(slide) },
    );
  const remove = () => {
    view.openDialog(undefined);
    setLink(view, null);
  };
  return (
    <AskedDialog
      view={view}
      title={tr('Link')}
      width={420}
      valid={slide !== '' || address.trim() !== ''}
      agree={agree}
      others={before && <Button onClick={remove}>{tr('Remove Link')}</Button>}
    >
      <Field label={tr('Address')}>
        <Input
          autoFocus
          value={address}
          disabled={slide !== ''}
          onChange={(_, { value }) => setAddress(value)}
        />
      </Field>
      <Field label={tr('Slide in This Presentation')}>
        <Select value={slide} onChange={(_, { value }) => setSlide(value)}>
          <option value="">{tr('None')}</option>
          {view.editor.deck.slides.map(({ index, partPath }) => (
            <option key={partPath} value={index}>
              {tr('Slide {number}', { number: index + 1 })}
            </option>
          ))}
        </Select>
      </Field>
    </AskedDialog>
  );
}
