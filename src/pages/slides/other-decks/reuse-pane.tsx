// The pane that shows the slides of another presentation, to take them over.
import { Button, Checkbox, Spinner } from '@fluentui/react-components';
import { useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { useStore } from '#pages/shared/store.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { OtherDeck } from '#shared/channels/documents/other-decks.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { insertSlides } from './insert-slides.ts';
import { useOtherDeck, useSlidePictures } from './use-other-deck.ts';

/**
 * Lets a person choose another presentation and brings its slides into the open one, all together
 * or one by one. The hooks hold the chosen deck, the busy state and the pictures, while insert
 * fetches a file of the wanted slides and hands it to insertSlides. Slides are counted from 0
 * throughout, and the labels add 1.
 */
export const reusePane = (view: SlideEditor): SidePane => ({
  id: 'reuse',
  title: tr('Reuse Slides'),
  icon: 'SlideLink',
  side: 'right',
  body: () => <ReusePane view={view} />,
});

const slidesOf = ({ count }: OtherDeck) => Array.from({ length: count }, (_, index) => index);

function ReusePane({ view }: { readonly view: SlideEditor }) {
  useStore(view);
  const { deck, isBusy, choose, during } = useOtherDeck(view);
  const [keepsLook, setKeepsLook] = useState(false);
  const all = deck ? slidesOf(deck) : [];
  // The array is new at each render, but the hook goes by its numbers joined to a string, so the
  // pictures aren't drawn again each time.
  const pictures = useSlidePictures(view, deck, all);
  // Running inside during keeps the buttons off until the slides are in, and shows what fails.
  const insert = (slides: readonly number[]) =>
    during(async () => {
      const file = await kestro().request(IPC.otherDeckSlides, { deck: deck!.deck, slides });
      // The count is that of the fetched slides, not of the other deck: slide 4 alone comes as a
      // file of one, which insertSlides takes from index 0.
      const inserted = { file, count: slides.length, keepSourceFormatting: keepsLook };
      await insertSlides(view, tr('Reuse Slides'), inserted);
    });
  // Choosing and looking stay possible in a read-only presentation. While masters are shown
  // insertSlides would return without a word, so its buttons are off.
  const isOff = isBusy || view.readOnly || view.showsMasters;
  return (
    <div className="object-pane">
      <Button disabled={isBusy} onClick={choose}>
        {tr('Choose a Presentation…')}
      </Button>
      {!deck && <p>{tr('Its slides show here. Click one to insert it after the slide in front.')}</p>}
      {deck && (
        <>
          <strong>{deck.name}</strong>
          <Checkbox
            label={tr('Keep source formatting')}
            checked={keepsLook}
            onChange={(_, { checked }) => setKeepsLook(checked === true)}
          />
          <Button disabled={isOff} onClick={() => insert(all)}>
            {tr('Insert All Slides')}
          </Button>
          <ol className="other-slides">
            {[...pictures].map(([index, address]) => (
              <li key={index}>
                <button type="button" disabled={isOff} onClick={() => insert([index])}>
                  <img src={address} alt={tr('Insert slide {number}', { number: index + 1 })} />
                </button>
              </li>
            ))}
          </ol>
          {pictures.size < deck.count && <Spinner size="tiny" label={tr('Loading…')} />}
        </>
      )}
    </div>
  );
}
