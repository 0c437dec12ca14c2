// The slides of a custom show in the order in which it shows them, beside those that there are.

import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { NothingChosen } from '#pages/shared/dialogs/nothing-chosen.tsx';
import { toldSlide } from '#pages/slides/stage/told-slide.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';

interface ShowSlidesProps {
  readonly deck: readonly Slide[];
  /** A slide may come more than once. */
  readonly slides: readonly number[];
  readonly change: (slides: readonly number[]) => void;
}

/**
 * The order of the show belongs to the caller: the buttons work out a new array from `slides` and
 * hand it to `change`, and nothing is altered in place. Only the highlighted slides of the deck
 * and the marked place are kept here.
 */
export function ShowSlides({ deck, slides, change }: ShowSlidesProps) {
  const [chosen, setChosen] = useState<readonly number[]>([]);
  /** The place in the show that the buttons are about. */
  const [at, setAt] = useState(-1);
  const add = () => {
    // The chosen slides join the end in the order of the upper list, as `selectedOptions` follows
    // the options and not the clicks. One that is in the show already is added once more.
    change([...slides, ...chosen]);
    // `slides` is still the array from before the change. Two slides added to three mark place 3 +
    // 2 - 1 = 4, the last new one.
    setAt(slides.length + chosen.length - 1);
  };
  const move = (by: number) => {
    // The slide is taken out first, so `at + by` is its place in the shortened list for both
    // directions: in [5, 6, 7], moving place 0 by 1 gives [6, 7] and then [6, 5, 7]. The buttons
    // are disabled at the ends because `toSpliced` would count a negative place from the back.
    change(slides.toSpliced(at, 1).toSpliced(at + by, 0, slides[at]!));
    setAt(at + by);
  };
  const remove = () => {
    change(slides.toSpliced(at, 1));
    // The length is that before the removal, so `slides.length - 2` is the last place that
    // remains. Removing the last of three marks place 1, and removing the only slide gives -1,
    // which means that no place is marked.
    setAt(Math.min(at, slides.length - 2));
  };
  return (
    <div className="custom-show-slides">
      <label>
        {tr('Slides in the presentation')}
        <select
          multiple
          value={chosen.map(String)}
          onChange={({ target }) => setChosen(Array.from(target.selectedOptions, each => Number(each.value)))}
          onDoubleClick={add}
        >
          {deck.map(slide => (
            <option key={slide.partPath} value={slide.index}>
              {toldSlide(slide)}
            </option>
          ))}
        </select>
      </label>
      <div>
        <Button disabled={chosen.length === 0} onClick={add}>
          {tr('Add')}
        </Button>
        <Button disabled={at < 1} onClick={() => move(-1)}>
          {tr('Move Up')}
        </Button>
        <Button disabled={at < 0 || at > slides.length - 2} onClick={() => move(1)}>
          {tr('Move Down')}
        </Button>
        <Button disabled={at < 0} onClick={remove}>
          {tr('Remove')}
        </Button>
      </div>
      <label>
        {tr('Slides in the show')}
        <select
          size={2}
          value={at < 0 ? '' : at}
          onChange={({ target }) => setAt(Number(target.value))}
          onDoubleClick={remove}
        >
          <NothingChosen />
          {slides.map((index, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: one slide may stand at several places
            <option key={place} value={place}>
              {deck[index] ? toldSlide(deck[index]) : index + 1}
            </option>
          ))}
        </select>
      </label>
    </div>
  );
}
