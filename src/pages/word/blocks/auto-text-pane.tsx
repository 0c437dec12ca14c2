// The pane with the person's own pieces: a click inserts one.
import { useEffect } from 'react';
import type { PieceKind } from '#docx/edit/blocks/template-pieces.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { attachedPieces, readAttachedPieces, templateOfView } from './attached-pieces.ts';
import { autoTexts, dropAutoText, readAutoTexts } from './auto-texts.ts';
import { autoTextKinds, insertAutoText, insertPiece } from './insert-auto-text.ts';

export const autoTextPane = (view: WordRooms): SidePane => ({
  id: 'autoText',
  title: tr('AutoText'),
  label: tr('AutoText Pane'),
  icon: 'TextQuote',
  side: 'right',
  body: () => <AutoTextPane view={view} />,
});

/**
 * Draws from three stores: the view, the person's own pieces and what was read of templates. The
 * effect only starts the reading; the results come back through the stores and draw the pane
 * again.
 */
function AutoTextPane({ view }: { readonly view: WordRooms }) {
  const { commands } = useStore(view);
  const entries = useStore(autoTexts);
  // Answers nothing rather than the promise, so the effect below can return it without React
  // taking it for a cleanup. A failed read or delete is shown by the host.
  const orTell = (work: Promise<unknown>) => void work.catch(error => view.host.showError(error));
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are read when the pane opens
  useEffect(() => orTell(Promise.all([readAutoTexts(), readAttachedPieces(view)])), []);
  const save = commands.get('autoText.save');
  // Undefined until the first read is done. The hint for an empty list waits for that too, so it
  // doesn't flash up while the pieces are still on their way.
  const own = entries?.map(entry => ({
    ...entry,
    // The stored base64 text is decoded only on a click, not each time the pane is drawn.
    insert: () => insertAutoText(view, entry),
    drop: () => orTell(dropAutoText(entry)),
  }));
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
      <Pieces view={view} pieces={own ?? []} />
      <TemplatePieces view={view} show={() => orTell(readAttachedPieces(view, true))} />
    </div>
  );
}

/** What the document's template brings, or a button for a template that the person didn't open so far. */
function TemplatePieces({ view, show }: { readonly view: WordRooms; readonly show: () => void }) {
  // There are three cases: no entry in the map draws nothing, an entry without `pieces` draws the
  // button that asks for consent, and an entry with pieces draws them. After consent,
  // `readTemplate` replaces the entry and the button gives way to the list.
  const template = useStore(attachedPieces).get(templateOfView(view));
  if (!template) return null;
  const { name, pieces } = template;
  if (!pieces)
    return (
      <button type="button" className="pane-button" onClick={show}>
        {tr('Show What “{name}” Brings', { name })}
      </button>
    );
  // Without `drop`, `PieceRow` leaves out the delete button for these.
  const ready = pieces.map(piece => ({
    ...piece,
    insert: () => insertPiece(view, piece.kind, piece.document()),
  }));
  return (
    ready.length > 0 && (
      <>
        <h2>{tr('From “{name}”', { name })}</h2>
        <Pieces view={view} pieces={ready} />
      </>
    )
  );
}

/**
 * The common shape of own entries and template pieces, so that one list can draw both. How the
 * bytes are got stays hidden in `insert`.
 */
interface ShownPiece {
  readonly name: string;
  readonly kind: PieceKind;
  readonly preview?: string;
  readonly insert: () => void;
  /** Pieces of a template stay there. */
  readonly drop?: () => void;
}

/**
 * The order of the sections is that of the keys in `autoTextKinds`, and a kind without pieces
 * gives `false`, which React doesn't draw. Names serve as keys within a section; for own pieces
 * `keepAutoText` sees to it that a kind has each name once.
 */
function Pieces({ view, pieces }: { readonly view: WordRooms; readonly pieces: readonly ShownPiece[] }) {
  return Object.entries(autoTextKinds).map(([kind, label]) => {
    const shown = pieces.filter(piece => piece.kind === kind);
    return (
      shown.length > 0 && (
        <section key={kind}>
          <h3>{label}</h3>
          {shown.map(piece => (
            <PieceRow key={piece.name} piece={piece} disabled={view.readOnly} />
          ))}
        </section>
      )
    );
  });
}

/**
 * `disabled` holds for inserting only. Deleting changes the kept pieces and not the document, so
 * it works in a read-only document too.
 */
function PieceRow({ piece, disabled }: { readonly piece: ShownPiece; readonly disabled: boolean }) {
  const { name, preview, insert, drop } = piece;
  return (
    <div className="auto-text">
      <button type="button" disabled={disabled} onClick={insert}>
        <b>{name}</b>
        <span>{preview}</span>
      </button>
      {drop && (
        <button type="button" aria-label={tr('Delete “{name}”', { name })} onClick={drop}>
          <Icon name="Delete" />
        </button>
      )}
    </div>
  );
}
