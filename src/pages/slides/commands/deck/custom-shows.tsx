// Slide shows of only some slides: which there are, and what they show.
import { Button, Field, Input, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { startShow } from '#pages/slides/show/start-show.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { CustomShow } from '#pptx/deck-model/deck.ts';
import { tr } from '#types/tr.ts';
import { ShowSlides } from './show-slides.tsx';

/**
 * Opens a dialog that works on a draft of the deck's custom shows. Adding, renaming, removing and
 * choosing slides change only the draft; the deck changes when the dialog is agreed to or a show
 * is started, and then the whole list is written in one edit. One index says which show the fields
 * below the list belong to.
 */
export function openCustomShows(view: SlideEditor): void {
  view.openDialog(() => <CustomShows view={view} />);
}

/**
 * A show without an id was added in this dialog. Saving leaves the id out for it and passes the
 * others along as strings.
 */
type Draft = Omit<CustomShow, 'id'> & { readonly id?: number };

function CustomShows({ view }: { readonly view: SlideEditor }) {
  const [shows, setShows] = useState<readonly Draft[]>(view.deck.customShows ?? []);
  const [at, setAt] = useState(0);
  const show = shows[at];
  // Replaces the show in front and leaves the others as they are. An index outside the list makes
  // with() throw, so this may be called only while there is a show, as the fields that call it
  // are.
  const change = (next: Partial<Draft>) => setShows(shows.with(at, { ...show!, ...next }));
  const save = () =>
    view.edit([
      {
        type: 'deck.customShows',
        slideIndex: 0,
        shows: shows.map(({ id, name, slides }) => ({
          ...(id !== undefined && { id: String(id) }),
          name,
          slideIndexes: slides,
        })),
      },
    ]);
  const add = () => {
    setShows([...shows, { name: tr('Custom Show {number}', { number: shows.length + 1 }), slides: [] }]);
    // The length is still that of the list before the addition, which is just the index of the new
    // show.
    setAt(shows.length);
  };
  const remove = () => {
    setShows(shows.toSpliced(at, 1));
    // After the last show is removed, index 0 finds nothing, and the fields disappear.
    setAt(0);
  };
  const start = async () => {
    view.openDialog(undefined);
    // The draft is saved before the show starts, so what runs is also what the deck holds. The
    // button is disabled for a show without slides, which is why a first slide can be relied on
    // here.
    await save();
    startShow(view, show!.slides[0]!, { order: show!.slides });
  };
  // The list of slides has the index as its key, so turning to another show builds it anew instead
  // of carrying its state over.
  return (
    <AskedDialog
      view={view}
      title={tr('Custom Shows')}
      width={640}
      agree={save}
      valid={shows.every(({ name }) => name.trim() !== '')}
      others={
        <Button disabled={!show?.slides.length} onClick={start}>
          {tr('Show')}
        </Button>
      }
    >
      <div className="custom-shows">
        {show && (
          <Select
            aria-label={tr('Custom Shows')}
            value={String(at)}
            onChange={(_, { value }) => setAt(Number(value))}
          >
            {shows.map(({ name }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: new shows have nothing else that tells them apart
              <option key={index} value={index}>
                {name}
              </option>
            ))}
          </Select>
        )}
        <Button onClick={add}>{tr('New')}</Button>
        {show && <Button onClick={remove}>{tr('Remove')}</Button>}
      </div>
      {show && (
        <Field label={tr('Name')}>
          <Input value={show.name} onChange={(_, { value }) => change({ name: value })} />
        </Field>
      )}
      {show && (
        <ShowSlides
          key={at}
          deck={view.deck.slides}
          slides={show.slides}
          change={slides => change({ slides })}
        />
      )}
    </AskedDialog>
  );
}
