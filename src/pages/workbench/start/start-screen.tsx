// What a window without a document shows: New, Open, and the files used last.
import { Button, Input } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { changeSettings, settings } from '#pages/shared/settings/settings.ts';
import { useStore } from '#pages/shared/store.ts';
import { KindIcon } from '#pages/workbench/frame/kind-icon.tsx';
import { useCommands, useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { chatSide } from '#pages/workbench/state/chat-side.ts';
import type { RecentDocument } from '#shared/channels/documents/recent.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { DocumentSketch } from './document-sketch.tsx';
import { Section } from './section.tsx';
import { Templates } from './templates.tsx';

/**
 * Each id is at once the command to run, the React key, the `data-choice` and the way to the
 * label; the second entry picks the sketch. An id without a command would leave its button without
 * a text.
 */
const newDocuments = [
  ['file.newWord', 'docx'],
  ['file.newWorkbook', 'xlsx'],
  ['file.newPresentation', 'pptx'],
  ['file.newText', 'text'],
] as const;

/**
 * `recent` stands until the files are read anew. Everything that can be chosen has a `data-choice`, by which it is
 * found when it was chosen in the screen's picture.
 */
export function StartScreen({ recent }: { readonly recent?: readonly RecentDocument[] }) {
  const commands = useCommands();
  const workbench = useWorkbench();
  // The map has to hold 'file.open': its id and label are read below without a check, whereas the
  // other labels are looked up with `?.` and just stay empty.
  const open = commands.get('file.open') as Command;
  const fromTemplate = (
    <Button
      size="small"
      appearance="subtle"
      data-choice="file.newFromTemplate"
      onClick={() => workbench.runCommand('file.newFromTemplate')}
    >
      {commands.get('file.newFromTemplate')?.label}
    </Button>
  );
  // `keepStartPicture` copies this markup. Of the `data-` attributes its copy keeps `data-choice`
  // and `data-region`, while `data-key-tip` is dropped, so whatever has to be found again in the
  // picture needs one of the first two.
  return (
    <main className="start" data-region aria-label={tr('Start')}>
      <div className="start-sheet">
        <header>
          <h1>{tr('What do you want to work on?')}</h1>
          <Button
            size="large"
            appearance="primary"
            icon={<Icon name="FolderOpen" />}
            data-choice={open.id}
            onClick={() => workbench.runCommand(open.id)}
          >
            {open.label}
          </Button>
        </header>
        <AgentOffer />
        <Section title={tr('New')} side={fromTemplate}>
          <div className="new-documents">
            {newDocuments.map(([id, kind]) => (
              <button
                key={id}
                type="button"
                data-key-tip=""
                data-choice={id}
                onClick={() => workbench.runCommand(id)}
              >
                <DocumentSketch kind={kind} />
                <span>{commands.get(id)?.label}</span>
              </button>
            ))}
          </div>
        </Section>
        <Templates />
        <Recent first={recent} />
      </div>
    </main>
  );
}

/** Until the chat is open, or somebody doesn't want to read it any more. */
function AgentOffer() {
  const workbench = useWorkbench();
  const { offersAgent } = useStore(settings);
  const { isOpen } = useStore(chatSide);
  // Both stores are read above this line because React needs the same hooks in each render. An
  // open chat hides the offer only while it is open; the Dismiss button changes the setting, which
  // hides it whatever the chat does.
  if (!offersAgent || isOpen) return null;
  return (
    <div className="start-agent">
      <Icon name="Chat" />
      <span>
        {tr('An agent can write and change documents with you. You see each change, and can undo it.')}
      </span>
      <Button size="small" data-choice="view.chat" onClick={() => workbench.runCommand('view.chat')}>
        {tr('Ask the Agent…')}
      </Button>
      <Button
        size="small"
        appearance="subtle"
        icon={<Icon name="Dismiss" />}
        title={tr('Don’t show this again')}
        data-choice="hide agent"
        onClick={() => void changeSettings({ offersAgent: false })}
      />
    </div>
  );
}

/**
 * `first` only fills the state at mounting, so a list passed later has no effect; from then on the
 * answers of the main process replace it. A failed request is logged and leaves the former list
 * standing.
 */
function Recent({ first }: { readonly first?: readonly RecentDocument[] }) {
  const workbench = useWorkbench();
  const [documents, setDocuments] = useState(first);
  const [wanted, setWanted] = useState('');
  // Asks once at mounting and again at each `recentChanged`. What `on` returns is handed to React
  // as the cleanup, so that listening ends with the component.
  useEffect(() => {
    const read = () =>
      void kestro().request(IPC.recentDocuments, undefined).then(setDocuments, console.error);
    read();
    return kestro().on(IPC.recentChanged, read);
  }, []);
  // Undefined means that no list is known yet, and the section is left out. An empty list goes on,
  // to show the hint that documents will appear here. The hooks have to stay above this return.
  if (!documents) return null;
  // Sends the opposite of what is shown; an entry without `pinned` gets true. The list here isn't
  // touched: the pin changes its look only when a later read brings a new list.
  const pin = ({ path, pinned }: RecentDocument) =>
    void kestro().request(IPC.setRecentPinned, { path, pinned: !pinned }).catch(console.error);
  // Looks through the whole path, so that a folder's name finds its documents too. Case and outer
  // spaces don't count: “ Reports ” finds “/home/reports/a.docx”. With nothing typed, each path
  // matches, since every string contains the empty one.
  const listed = documents.filter(({ path }) =>
    path.toLocaleLowerCase().includes(wanted.trim().toLocaleLowerCase()),
  );
  // While this holds some text, `startPicture` gives nothing, so a narrowed list never gets into
  // the picture.
  const search = (
    <Input
      size="small"
      aria-label={tr('Search recent documents')}
      data-choice="search"
      placeholder={tr('Search')}
      contentBefore={<Icon name="Search" />}
      value={wanted}
      onChange={(_, { value }) => setWanted(value)}
    />
  );
  // The search field appears from the seventh document on. It is the full list that is counted,
  // not `listed`; otherwise the field would vanish while typing narrows the list. The hint for an
  // empty list goes by the full list as well, so a search without a hit shows just an empty list.
  return (
    <Section title={tr('Recent')} side={documents.length > 6 && search}>
      {documents.length === 0 && (
        <p className="start-empty">{tr('Documents that you open or save appear here.')}</p>
      )}
      <ul className="recent">
        {listed.map(recent => (
          <li key={recent.path}>
            <button
              type="button"
              className="recent-document"
              data-choice={recent.path}
              onClick={() => void workbench.open(recent.path)}
            >
              <KindIcon kind={recent.kind} size={28} />
              <span className="recent-name">{recent.name}</span>
              <span className="recent-folder" title={recent.path}>
                {folderOf(recent)}
              </span>
            </button>
            <button
              type="button"
              className="recent-pin"
              data-choice={`pin ${recent.path}`}
              aria-pressed={recent.pinned === true}
              aria-label={tr('Pin {name}', { name: recent.name })}
              title={recent.pinned ? tr('Unpin') : tr('Pin to the top')}
              onClick={() => pin(recent)}
            >
              <Icon name={recent.pinned ? 'PinFilled' : 'Pin'} />
            </button>
          </li>
        ))}
      </ul>
    </Section>
  );
}

/**
 * Cuts off the name and the separator before it, which needs a path that ends in the name.
 * “/home/a.docx” has 12 characters, less 6 and 1 leaves “/home”; “/a.docx” leaves nothing, which
 * becomes “/”.
 */
const folderOf = ({ path, name }: RecentDocument) => path.slice(0, path.length - name.length - 1) || '/';
