// The person's own list of sources and that of the document: copied, written anew and deleted.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { retagCitations } from '#docx/edit/references/citations/citations.ts';
import { citedTags } from '#docx/edit/references/citations/cited-sources.ts';
import type { BibliographySource } from '#docx/edit/references/citations/source.ts';
import {
  documentSources,
  freeTag,
  putSource,
  removeSource,
  sourcesIn,
  withoutSource,
  withSource,
} from '#docx/edit/references/citations/source-list.ts';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import { NothingChosen } from '#pages/shared/dialogs/nothing-chosen.tsx';
import { withBibliographies } from '#pages/word/commands/references/renew-bibliographies.ts';
import { renewCitations } from '#pages/word/commands/references/renew-citations.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { useMasterList } from './master-list.ts';
import { openSource } from './source-form.ts';
import { byAuthor, sourceLine } from './source-lines.ts';

/**
 * Shows the master list and the sources of the document side by side, with at most one source
 * chosen in either, which can be copied, deleted or edited. The choice is kept as list and tag,
 * and the source itself is looked up anew at each render. Changes to the document run through
 * `change`, those to the master list through `master.keep`. Writing a source swaps this dialog for
 * the form, and afterwards a new manager opens with the choice handed over as `first`.
 */
interface Chosen {
  readonly list: 'master' | 'current';
  readonly tag: string;
}

export function SourceManager({ view, first }: { readonly view: WordRooms; readonly first?: Chosen }) {
  const master = useMasterList(view.host);
  const [chosen, setChosen] = useState(first);
  // The count itself is never read. Raising it renders again, so that `lists` and `cited` are read
  // from the document after `put` has changed it.
  const [, again] = useState(0);
  const { document } = view.session;
  const lists = {
    master: byAuthor(sourcesIn(master.xml)),
    current: byAuthor(documentSources(document.package).sources),
  };
  const cited = citedTags(document);
  // Undefined as soon as the chosen tag is no longer in its list, which turns off Copy, Delete and
  // Edit.
  const source = chosen && lists[chosen.list].find(({ tag }) => tag === chosen.tag);
  const close = () => view.openDialog(undefined);
  const browse = async () => {
    // A tag chosen in the former master list may not exist in the one just opened.
    if (await master.browse()) setChosen(undefined);
  };
  /** All that one button changes in the document is one step. */
  const change = (edit: (name: string, joins: string) => void) => {
    const [name, joins] = [tr('Manage Sources'), 'sources'];
    // Closed before and after, since every change here uses the same `joins`: without it, two
    // presses of a button could end up in one step.
    view.session.closeStep();
    withBibliographies(view, name, joins, () => edit(name, joins));
    view.session.closeStep();
  };
  const put = (added: BibliographySource, previous?: string) => {
    change((name, joins) => {
      view.editOnce(name, putSource(added, previous), { joins });
      // With another tag, citations still name the previous one, so they are pointed to the new
      // tag before the call below renews them all.
      if (previous !== undefined && previous !== added.tag)
        renewCitations(view, name, joins, retagCitations(previous, added.tag));
      renewCitations(view, name, joins);
    });
    again(count => count + 1);
  };
  const copy = () => {
    if (!source) return;
    // Copying to the document goes through `put` without a previous tag, so no citation is
    // retagged; the other way only the master list changes.
    if (chosen.list === 'master') put(source);
    else void master.keep(list => withSource(list, source));
  };
  const remove = () => {
    if (!chosen) return;
    if (chosen.list === 'master') void master.keep(list => withoutSource(list, chosen.tag));
    else change((name, joins) => view.editOnce(name, removeSource(chosen.tag), { joins }));
    // This also renders again, so `again` isn't needed here.
    setChosen(undefined);
  };
  /** The form takes this dialog's place for a while; what it gives goes into both lists, as new sources do. */
  const write = (old?: BibliographySource) => {
    // A form that is closed without an answer leads back to the former choice. `first` is read
    // only when the manager mounts, hence the key by tag.
    const back = (next = chosen) =>
      view.openDialog(() => <SourceManager key={next?.tag} view={view} {...(next && { first: next })} />);
    // The form gets this in place of the view: when it closes its dialog by opening `undefined`,
    // the manager comes back instead of nothing.
    const over = {
      host: view.host,
      openDialog: (dialog: Parameters<WordRooms['openDialog']>[0]) =>
        dialog ? view.openDialog(dialog) : back(),
    };
    openSource(over, old, async typed => {
      // Tags of both lists count as taken, because a new source goes into both and must clash in
      // neither.
      const tags = [...lists.master, ...lists.current].map(({ tag }) => tag);
      const whole = typed.tag ? typed : { ...typed, tag: freeTag(typed, tags) };
      // A new source passes both conditions. An edited one passes only that of the list it was
      // chosen from: from 'current' it goes to the document, from 'master' to the master list.
      if (chosen?.list !== 'master' || !old) put(whole, old?.tag);
      if (chosen?.list === 'master' || !old) await master.keep(list => withSource(list, whole));
      back({ list: old && chosen ? chosen.list : 'current', tag: whole.tag });
    });
  };
  const listOf = (list: Chosen['list'], label: string) => (
    <label className="source-list">
      {label}
      <select
        className="place-list"
        size={10}
        value={chosen?.list === list ? chosen.tag : ''}
        onChange={event => setChosen({ list, tag: event.target.value })}
      >
        <NothingChosen />
        {lists[list].map(each => (
          <option key={each.tag} value={each.tag}>
            {list === 'current' && cited.includes(each.tag) ? '✓ ' : ''}
            {sourceLine(each)}
          </option>
        ))}
      </select>
    </label>
  );
  // Deleting a cited source would leave its citations without one. This holds only for the
  // document's list; the master list may lose any source.
  const isCited = chosen?.list === 'current' && cited.includes(chosen.tag);
  return (
    <DialogFrame
      title={tr('Manage Sources')}
      width={720}
      close={close}
      submit={close}
      look="asked-fields"
      actions={
        <Button type="submit" appearance="primary">
          {tr('Close')}
        </Button>
      }
    >
      <div className="source-lists">
        <div>
          {listOf(
            'master',
            master.name ? tr('Master List: {name}', { name: master.name }) : tr('Master List'),
          )}
          {master.trouble && <p role="alert">{master.trouble}</p>}
          <Button size="small" onClick={() => void browse()}>
            {tr('Browse…')}
          </Button>
        </div>
        <div className="source-buttons">
          <Button
            disabled={!source || (chosen.list === 'current' && master.xml === undefined)}
            onClick={copy}
          >
            {chosen?.list === 'current' ? tr('← Copy') : tr('Copy →')}
          </Button>
          <Button disabled={!source || isCited} onClick={remove}>
            {tr('Delete')}
          </Button>
          <Button disabled={!source} onClick={() => write(source)}>
            {tr('Edit…')}
          </Button>
          <Button onClick={() => write()}>{tr('New…')}</Button>
        </div>
        {listOf('current', tr('Current List'))}
      </div>
    </DialogFrame>
  );
}
