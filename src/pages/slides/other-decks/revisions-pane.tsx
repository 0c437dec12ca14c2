// The pane that tells what another version of the presentation changed, and takes over what a person likes.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { useStore } from '#pages/shared/store.ts';
import { placeAgain } from '#pages/slides/deck/kept-place.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { Revision } from '#pptx/compare/revisions.ts';
import type { OtherDeck } from '#shared/channels/documents/other-decks.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { describedRevision, revisionsBySlide } from './revision-texts.ts';
import { useOtherDeck, useSlidePictures } from './use-other-deck.ts';

/**
 * Compares the open presentation with another version and takes over the differences a person
 * accepts. Choosing a deck runs compare through useOtherDeck, and the revisions that come back are
 * listed by slide, each with its own button. Accepting edits the open presentation and then
 * compares again, since the other revisions were worked out for the deck as it was. The editor
 * state noted before each comparison tells whether its result still holds.
 */
export const revisionsPane = (view: SlideEditor): SidePane => ({
  id: 'revisions',
  title: tr('Compare'),
  icon: 'SlideMultipleSearch',
  side: 'right',
  body: () => <RevisionsPane view={view} />,
});

/**
 * A copy of all slides of the open deck goes along as the original, while the other version is
 * named by its number alone. Without a copy it throws, and during shows the error.
 */
async function compared(view: SlideEditor, { deck }: OtherDeck): Promise<readonly Revision[]> {
  const { editor, session, count } = view;
  const all = Array.from({ length: count }, (_, index) => index);
  const original = await session.copySlides(await editor.applied(), all);
  if (!original) throw new UserFacingError(tr('The presentations couldn’t be compared. Try again.'));
  return kestro().request(IPC.compareOtherDeck, { deck, original });
}

async function accept(view: SlideEditor, { deck }: OtherDeck, revisions: readonly Revision[]): Promise<void> {
  // Needs of 10, 2 and 10 become 2 and 10: each slide is fetched once, in the order of the other
  // deck. Without the comparison function, sort would go by text and put 10 before 2.
  const slides = [...new Set(revisions.flatMap(({ needs }) => needs))].sort((one, other) => one - other);
  // When no revision needs a slide this is false, so nothing is fetched and the operation carries
  // no package.
  const file = slides.length > 0 && (await kestro().request(IPC.otherDeckSlides, { deck, slides }));
  // Read before the edit, because afterwards the same number may belong to another slide.
  const { slide: front, current, selection } = view;
  await view.edit([
    {
      type: 'deck.acceptRevisions',
      slideIndex: 0,
      ...(file && { sourcePackage: toBase64(file) }),
      revisions: revisions.map(revision => ({
        id: revision.id,
        ...('place' in revision && { place: revision.place }),
      })),
    },
  ]);
  // Slides may have come or moved before the one in front.
  const again = placeAgain(view.deck, front, { slide: current, selection });
  // If the view has moved to another place during the edit, it is left there. Otherwise it follows
  // its slide, say from 2 to 3 when one came in before it.
  if (view.current === current && again.slide !== current) view.showSlide(again.slide, again.selection);
}

function RevisionsPane({ view }: { readonly view: SlideEditor }) {
  useStore(view);
  // Undefined means that no result is there yet; an empty list means that a comparison found no
  // difference.
  const [revisions, setRevisions] = useState<readonly Revision[]>();
  const [comparedState, setComparedState] = useState<object>();
  const compare = async (other: OtherDeck) => {
    // Taken before the wait, so that an edit made during the comparison already counts as a later
    // state and the two versions aren't called the same.
    const { state } = view.editor;
    setRevisions(await compared(view, other));
    setComparedState(state);
  };
  // The old list goes first, since its revisions belong to the deck chosen before. After
  // accepting, compare is called directly, and the list stays until the new one comes.
  const { deck, isBusy, choose, again, during } = useOtherDeck(view, other => {
    setRevisions(undefined);
    return compare(other);
  });
  const groups = revisionsBySlide(revisions ?? []);
  // Groups without a picture drop out here, but slide 0 stays, since only a missing number is
  // replaced.
  const pictures = useSlidePictures(
    view,
    deck,
    groups.flatMap(({ pictured }) => pictured ?? []),
  );
  // Both steps count as one piece of work, so no second change can be accepted from the outdated
  // list. If accepting fails, the comparison is skipped and the list stays as it was.
  const take = (chosen: readonly Revision[]) =>
    during(async () => {
      await accept(view, deck!, chosen);
      await compare(deck!);
    });
  const isOff = isBusy || view.readOnly || view.showsMasters;
  const { width, height } = view.deck.dimensions;
  return (
    <div className="object-pane">
      <Button disabled={isBusy} onClick={choose}>
        {tr('Choose a Presentation…')}
      </Button>
      {!deck && <p>{tr('Choose another version of this presentation to see what is different there.')}</p>}
      {deck && (
        <>
          <strong>{deck.name}</strong>
          <div className="pane-tools">
            <Button size="small" disabled={isBusy} onClick={again}>
              {tr('Compare Again')}
            </Button>
            {revisions !== undefined && revisions.length > 0 && (
              <Button size="small" disabled={isOff} onClick={() => take(revisions)}>
                {tr('Accept All')}
              </Button>
            )}
          </div>
          {/* Once something was changed or undone, nobody knows before the next comparison. */}
          {revisions?.length === 0 && comparedState === view.editor.state && (
            <p>{tr('Both versions are the same.')}</p>
          )}
        </>
      )}
      {groups.map(({ title, pictured, revisions: own }) => (
        <section key={title} aria-label={title} className="revised-slide">
          <strong>{title}</strong>
          {/* Its place is kept from the start: a button that moves under the mouse accepts another change. */}
          {pictured !== undefined && (
            <span className="revised-picture" style={{ aspectRatio: `${width} / ${height}` }}>
              {pictures.has(pictured) && (
                <img src={pictures.get(pictured)} alt={tr('The slide in the other version')} />
              )}
            </span>
          )}
          {own.map(revision => (
            <div key={revision.id}>
              <button type="button" onClick={() => show(view, revision)}>
                {describedRevision(revision)}
              </button>
              <Button size="small" disabled={isOff} onClick={() => take([revision])}>
                {tr('Accept')}
              </Button>
            </div>
          ))}
        </section>
      ))}
    </div>
  );
}

/**
 * Brings the place of a revision to the front. Changed and deleted shapes still stand in this
 * deck, so they are selected too; an inserted shape isn't here yet, and just its slide is shown.
 */
function show(view: SlideEditor, revision: Revision): void {
  // Revisions count slides, but these places hold masters and layouts while those are shown.
  if (view.showsMasters) return;
  // The new slide isn't in this deck yet, so the one before its place is shown: for an insert at
  // 3, slide 2.
  if (revision.kind === 'slideInserted') view.showSlide(revision.insertIndex - 1);
  else if (revision.kind === 'shapeChanged' || revision.kind === 'shapeDeleted')
    view.showSlide(revision.slideIndex, { shapes: [Number(revision.shapeId)] });
  else view.showSlide(revision.slideIndex);
}
