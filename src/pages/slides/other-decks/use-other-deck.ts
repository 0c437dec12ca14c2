// A presentation that isn't open, beside the one that is: a person chooses it, and sees its slides.
import { useCallback, useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { OtherDeck } from '#shared/channels/documents/other-decks.ts';
import { IPC } from '#shared/channels.ts';

/** So many are drawn at once: the first ones show soon, and the file isn't read for each. */
const drawnAtOnce = 8;

export interface OtherDeckState {
  readonly deck: OtherDeck | undefined;
  /** Something is being done with it. */
  readonly isBusy: boolean;
  choose(): void;
  /** Begins once more with it, as its file is now. */
  again(): void;
  /** Shows what fails. */
  during(work: () => Promise<void>): void;
}

/** The presentation is kept until another one is chosen or the component goes. `begin` is done with each one chosen. */
export function useOtherDeck(view: SlideEditor, begin?: (deck: OtherDeck) => Promise<void>): OtherDeckState {
  const [deck, setDeck] = useState<OtherDeck>();
  const [isBusy, setBusy] = useState(false);
  const number = deck?.deck;
  useEffect(() => {
    if (number === undefined) return undefined;
    return () => kestro().message(IPC.leaveOtherDeck, { deck: number });
  }, [number]);
  const during = useCallback(
    (work: () => Promise<void>) => {
      setBusy(true);
      view
        .follow(work())
        .catch(error => view.host.showError(error))
        .finally(() => setBusy(false));
    },
    [view],
  );
  const take = (reading: () => Promise<OtherDeck | null>) =>
    during(async () => {
      const read = await reading();
      if (!read) return;
      const next = read.deck === number ? deck! : read;
      setDeck(next);
      await begin?.(next);
    });
  return {
    ...{ deck, isBusy, during },
    choose: () => take(() => kestro().request(IPC.chooseOtherDeck, undefined)),
    again: () => take(() => kestro().request(IPC.rereadOtherDeck, { deck: number! })),
  };
}

/** Addresses of the pictures of these slides, which come one after the other. */
export function useSlidePictures(
  view: SlideEditor,
  deck: OtherDeck | undefined,
  slides: readonly number[],
): ReadonlyMap<number, string> {
  const [pictures, setPictures] = useState<ReadonlyMap<number, string>>(new Map());
  const wanted = slides.join();
  useEffect(() => {
    const made = new Map<number, string>();
    const left = wanted === '' ? [] : wanted.split(',').map(Number);
    let isLeft = false;
    const draw = async () => {
      while (deck && left.length > 0 && !isLeft) {
        const next = left.splice(0, drawnAtOnce);
        const drawn = await kestro().request(IPC.otherDeckPictures, { deck: deck.deck, slides: next });
        if (isLeft) return;
        for (const [at, png] of drawn.entries())
          made.set(next[at]!, URL.createObjectURL(new Blob([png as Uint8Array<ArrayBuffer>])));
        setPictures(new Map(made));
      }
    };
    setPictures(made);
    draw().catch(error => {
      if (!isLeft) void view.host.showError(error);
    });
    return () => {
      isLeft = true;
      for (const address of made.values()) URL.revokeObjectURL(address);
    };
  }, [view, deck, wanted]);
  return pictures;
}
