// The pane with the person's own pieces: a click inserts one.
import { useEffect } from 'react';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import type { AutoTextEntry } from '#shared/channels/word-stores.ts';
import { tr } from '#types/tr.ts';
import { autoTexts, dropAutoText, readAutoTexts } from './auto-texts.ts';
import { autoTextKinds, insertAutoText } from './insert-auto-text.ts';

export const autoTextPane = (view: WordView): SidePane => ({
  id: 'autoText',
  title: tr('AutoText'),
  label: tr('AutoText Pane'),
  icon: 'TextQuote',
  side: 'right',
  body: () => <AutoTextPane view={view} />,
});

function AutoTextPane({ view }: { readonly view: WordView }) {
  const { commands } = useStore(view);
  const entries = useStore(autoTexts);
  const orTell = (work: Promise<unknown>) => void work.catch(error => view.host.showError(error));
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are read when the pane opens
  useEffect(() => orTell(readAutoTexts()), []);
  const save = commands.get('autoText.save');
  return (
    <div className="auto-text-pane">
      <button
        type="button"
        className="pane-button"
        disabled={!save?.enabled}
        onClick={() => void save?.run()}
      >
        {tr('Save Selection as AutoText…')}
      </button>
      {entries?.length === 0 && (
        <p>{tr('Select text that you need often, such as a signature, and keep it here.')}</p>
      )}
      {Object.entries(autoTextKinds).map(([kind, label]) => {
        const own = (entries ?? []).filter(entry => entry.kind === kind);
        return (
          own.length > 0 && (
            <section key={kind}>
              <h3>{label}</h3>
              {own.map(entry => (
                <EntryRow
                  key={entry.name}
                  entry={entry}
                  disabled={view.readOnly}
                  insert={() => insertAutoText(view, entry)}
                  drop={() => orTell(dropAutoText(entry))}
                />
              ))}
            </section>
          )
        );
      })}
    </div>
  );
}

interface EntryRowProps {
  readonly entry: AutoTextEntry;
  readonly disabled: boolean;
  readonly insert: () => void;
  readonly drop: () => void;
}

function EntryRow({ entry: { name, preview }, disabled, insert, drop }: EntryRowProps) {
  return (
    <div className="auto-text">
      <button type="button" disabled={disabled} onClick={insert}>
        <b>{name}</b>
        <span>{preview}</span>
      </button>
      <button type="button" aria-label={tr('Delete “{name}”', { name })} onClick={drop}>
        <Icon name="Delete" />
      </button>
    </div>
  );
}
