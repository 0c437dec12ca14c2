// The pane that tells how the text at the caret looks, and what of it was set by hand.
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { useStore } from '#pages/shared/store.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { revealedFormat } from './revealed-format.ts';

export const revealPane = (view: WordRooms): SidePane => ({
  id: 'reveal',
  title: tr('Reveal Formatting'),
  icon: 'TextDescription',
  shortcut: 'Shift+F1',
  side: 'right',
  // An element rather than a direct call: the hook in RevealPane then runs in that component's own
  // render.
  body: () => <RevealPane view={view} />,
});

/**
 * Each group becomes a section whose heading runs the group's command. The button is disabled when
 * the command is missing from the map or not enabled. A line's isOwn reaches the markup as
 * data-own, written as true or false rather than left out.
 */
function RevealPane({ view }: { readonly view: WordRooms }) {
  // Only the commands are taken from the store here; revealedFormat reads the view itself at each
  // render and keeps nothing between them.
  const { commands } = useStore(view);
  return (
    <div className="reveal-pane">
      {revealedFormat(view).map(({ label, command, lines }) => (
        <section key={label}>
          <h3>
            <button
              type="button"
              disabled={!commands.get(command)?.enabled}
              onClick={() => void commands.get(command)?.run()}
            >
              {label}
            </button>
          </h3>
          <dl>
            {lines.map(line => (
              <div key={line.label} data-own={line.isOwn}>
                <dt>{line.label}</dt>
                <dd>{line.value}</dd>
              </div>
            ))}
          </dl>
        </section>
      ))}
      <p>{tr('Bold values were set here; the others come from styles.')}</p>
    </div>
  );
}
