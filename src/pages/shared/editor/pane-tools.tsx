// Commands as a row of small buttons at the top of a pane.
import type { Command } from '#pages/shared/commands/command.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';

interface PaneToolsProps {
  /**
   * The buttons stand in this order. An id is also the key of its button, so none may occur twice.
   */
  readonly ids: readonly string[];
  readonly commands: ReadonlyMap<string, Command>;
}

export function PaneTools({ ids, commands }: PaneToolsProps) {
  return (
    <div className="pane-tools">
      {ids.map(id => {
        // Each id needs an entry in the map, or reading `enabled` throws while the row is drawn.
        const command = commands.get(id)!;
        return (
          <button
            key={id}
            type="button"
            className="ribbon-button"
            disabled={!command.enabled}
            title={command.label}
            onClick={() => void command.run()}
          >
            <Icon name={command.icon} />
          </button>
        );
      })}
    </div>
  );
}
