// The person's own list of sources and that of the document: copied, written anew and deleted.

import { Button } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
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
import type { SourceList } from '#shared/channels/documents/word-stores.ts';
import { IPC } from '#shared/channels.ts';
import { textForPerson } from '#shared/text-for-person.ts';
import { tr } from '#types/tr.ts';
import { openSource } from './source-form.ts';
import { byAuthor, sourceLine } from './source-lines.ts';

interface Chosen {
  readonly list: 'master' | 'current';
  readonly tag: string;
}

/** New sources stand in the person's own list as well. */
export async function keepSource(source: BibliographySource): Promise<void> {
  const { xml } = await kestro().request(IPC.masterSources, undefined);
  await kestro().request(IPC.saveMasterSources, { xml: withSource(xml ?? '', source) });
}

export function SourceManager({ view, first }: { readonly view: WordRooms; readonly first?: Chosen }) {
  /** Nothing until the master list was read, and where it can't be: what nobody has seen isn't replaced. */
  const [xml, setXml] = useState<string>();
  const [name, setName] = useState('');
  const [trouble, setTrouble] = useState('');
  const [chosen, setChosen] = useState(first);
  const [, again] = useState(0);
  const show = (list: SourceList) => {
    setXml(list.xml ?? '');
    setName(list.name);
    setTrouble('');
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: read once, when the dialog opens
  useEffect(() => {
    void kestro()
      .request(IPC.masterSources, undefined)
      .then(show, error => setTrouble(textForPerson(error, tr('The master list couldn’t be read.'))));
  }, []);
  const { document } = view.session;
  const lists = {
    master: byAuthor(sourcesIn(xml)),
    current: byAuthor(documentSources(document.package).sources),
  };
  const cited = citedTags(document);
  const source = chosen && lists[chosen.list].find(({ tag }) => tag === chosen.tag);
  const close = () => view.openDialog(undefined);
  const keep = async (changed: (list: string) => string) => {
    if (xml === undefined) return;
    const text = changed(xml);
    try {
      await kestro().request(IPC.saveMasterSources, { xml: text });
      setXml(text);
    } catch (error) {
      await view.host.showError(error);
    }
  };
  /** Another file is the master list from then on. */
  const browse = async () => {
    try {
      const list = await kestro().request(IPC.browseMasterSources, undefined);
      if (!list) return;
      show(list);
      setChosen(undefined);
    } catch (error) {
      await view.host.showError(error);
    }
  };
  const put = (added: BibliographySource, previous?: string) => {
    const name = tr('Manage Sources');
    const joins = 'sources';
    view.session.closeStep();
    withBibliographies(view, name, joins, () => {
      view.editOnce(name, putSource(added, previous), { joins });
      if (previous !== undefined && previous !== added.tag)
        renewCitations(view, name, joins, retagCitations(previous, added.tag));
      renewCitations(view, name, joins);
    });
    view.session.closeStep();
    again(count => count + 1);
  };
  const copy = () => {
    if (!source) return;
    if (chosen.list === 'master') put(source);
    else void keep(list => withSource(list, source));
  };
  const remove = () => {
    if (!chosen) return;
    if (chosen.list === 'master') void keep(list => withoutSource(list, chosen.tag));
    else {
      const [name, joins] = [tr('Manage Sources'), 'sources'];
      view.session.closeStep();
      withBibliographies(view, name, joins, () => view.editOnce(name, removeSource(chosen.tag), { joins }));
      view.session.closeStep();
    }
    setChosen(undefined);
  };
  /** The form takes this dialog's place for a while; what it gives goes into both lists, as new sources do. */
  const write = (old?: BibliographySource) => {
    const back = (next = chosen) =>
      view.openDialog(() => <SourceManager key={next?.tag} view={view} {...(next && { first: next })} />);
    const over = {
      host: view.host,
      openDialog: (dialog: Parameters<WordRooms['openDialog']>[0]) =>
        dialog ? view.openDialog(dialog) : back(),
    };
    openSource(over, old, async typed => {
      const tags = [...lists.master, ...lists.current].map(({ tag }) => tag);
      const whole = typed.tag ? typed : { ...typed, tag: freeTag(typed, tags) };
      if (chosen?.list !== 'master' || !old) put(whole, old?.tag);
      if (chosen?.list === 'master' || !old) await keep(list => withSource(list, whole));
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
          {listOf('master', name ? tr('Master List: {name}', { name }) : tr('Master List'))}
          {trouble && <p role="alert">{trouble}</p>}
          <Button size="small" onClick={() => void browse()}>
            {tr('Browse…')}
          </Button>
        </div>
        <div className="source-buttons">
          <Button disabled={!source || (chosen.list === 'current' && xml === undefined)} onClick={copy}>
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
