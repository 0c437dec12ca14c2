// The pane that shows the slides of another presentation, to take them over.
import { Button, Checkbox, Spinner } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { useStore } from '#pages/shared/store.ts';
import { insertSlides } from '#pages/slides/clipboard/insert-slides.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { OtherDeck } from '#shared/channels/other-decks.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

/** So many are drawn at once: the first ones show soon, and the file isn't read for each. */
const drawnAtOnce = 8;

export const reusePane = (view: SlidesView): SidePane => ({
  id: 'reuse',
  title: tr('Reuse Slides'),
  icon: 'SlideLink',
  side: 'right',
  body: () => <ReusePane view={view} />,
});

/** Addresses of the slides' pictures, which come one after the other. */
function usePictures(view: SlidesView, deck: OtherDeck | undefined): readonly string[] {
  const [pictures, setPictures] = useState<readonly string[]>([]);
  // Each run of the effect owns its list `made` and its flag `isLeft`, so a run for a former deck
  // can't add to the pictures of the next one.
  useEffect(() => {
    const made: string[] = [];
    let isLeft = false;
    const draw = async () => {
      while (deck && made.length < deck.count && !isLeft) {
        // The last round takes what is left: 20 slides come as 8, 8 and 4.
        const length = Math.min(drawnAtOnce, deck.count - made.length);
        const slides = Array.from({ length }, (_, index) => made.length + index);
        const drawn = await kestro().request(IPC.otherDeckPictures, { slides });
        // Checked after the wait, so that no address is made once the cleanup has run, for nobody
        // would revoke it. An empty answer ends the loop, which would otherwise ask for the same
        // slides forever.
        if (isLeft || drawn.length === 0) return;
        made.push(...drawn.map(png => URL.createObjectURL(new Blob([png as Uint8Array<ArrayBuffer>]))));
        // A copy, as React skips a state that is the same array as before.
        setPictures([...made]);
      }
    };
    // Drops the addresses of the former deck, which the cleanup has just revoked.
    setPictures([]);
    draw().catch(error => {
      if (!isLeft) void view.host.showError(error);
    });
    return () => {
      isLeft = true;
      for (const address of made) URL.revokeObjectURL(address);
    };
  }, [view, deck]);
  return pictures;
}

function ReusePane({ view }: { readonly view: SlidesView }) {
  useStore(view);
  const [deck, setDeck] = useState<OtherDeck>();
  const [keepsLook, setKeepsLook] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const pictures = usePictures(view, deck);
  // The empty list of dependencies makes this message go out on unmounting, not on each choice of
  // a deck.
  useEffect(() => () => kestro().message(IPC.leaveOtherDeck, undefined), []);
  // Keeps to one task at a time by way of the buttons it disables. Errors are shown here, so
  // callers may drop the promise, and the buttons come back after a failure too.
  const during = async (work: () => Promise<void>) => {
    setBusy(true);
    try {
      await work();
    } catch (error) {
      await view.host.showError(error);
    } finally {
      setBusy(false);
    }
  };
  const browse = async () => {
    const chosen = await kestro().request(IPC.chooseOtherDeck, undefined);
    // Without a choice the present deck stays.
    if (chosen) setDeck(chosen);
  };
  // Takes indexes into the other deck, one for a clicked picture or all for the button, and
  // fetches them as one file.
  const insert = async (slides: readonly number[]) => {
    const file = await kestro().request(IPC.otherDeckSlides, { slides });
    const inserted = { file, count: slides.length, keepSourceFormatting: keepsLook };
    await insertSlides(view, tr('Reuse Slides'), inserted);
  };
  // Inserting needs a deck that can be edited and shows no masters; choosing a presentation waits
  // only for a running task.
  const isOff = isBusy || view.readOnly || view.showsMasters;
  return (
    <div className="object-pane">
      <Button disabled={isBusy} onClick={() => void during(browse)}>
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
          <Button
            disabled={isOff}
            onClick={() => void during(() => insert(Array.from({ length: deck.count }, (_, index) => index)))}
          >
            {tr('Insert All Slides')}
          </Button>
          <ol className="reused-slides">
            {pictures.map((address, index) => (
              <li key={address}>
                <button type="button" disabled={isOff} onClick={() => void during(() => insert([index]))}>
                  <img src={address} alt={tr('Insert slide {number}', { number: index + 1 })} />
                </button>
              </li>
            ))}
          </ol>
          {pictures.length < deck.count && <Spinner size="tiny" label={tr('Loading…')} />}
        </>
      )}
    </div>
  );
}
