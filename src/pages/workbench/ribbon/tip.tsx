// What a control does and by which keys, told below the ribbon: its tabs and controls stay in sight.
import { Tooltip } from '@fluentui/react-components';
import { type ReactElement, useEffect, useState } from 'react';
import type { Command } from '#pages/shared/commands/command.ts';
import { shownShortcut } from '#pages/shared/commands/shortcuts.ts';

/** Also the label of a control without text. It goes with a click. */
export function Tip({ command, children }: { readonly command: Command; readonly children: ReactElement }) {
  const keys = shownShortcut(command.shortcut);
  const [over, setOver] = useState<HTMLElement>();
  useEffect(() => {
    if (!over) return;
    const hide = () => setOver(undefined);
    addEventListener('pointerdown', hide, true);
    return () => removeEventListener('pointerdown', hide, true);
  }, [over]);
  return (
    <Tooltip
      content={keys ? `${command.label} (${keys})` : command.label}
      relationship="label"
      visible={over !== undefined}
      onVisibleChange={(event, { visible }) => {
        // It comes a moment after the event, which no longer knows whose it was.
        const target = event?.target instanceof Element ? event.target.closest('button') : null;
        setOver((visible && target) || undefined);
      }}
      positioning={{ position: 'below', offset: 6, ...(over && { target: placeBelow(over) }) }}
    >
      {children}
    </Tooltip>
  );
}

/** The control's place across, and the lower edge of the ribbon. */
const placeBelow = (control: HTMLElement) => ({
  getBoundingClientRect() {
    const { left, width, bottom } = control.getBoundingClientRect();
    const ribbon = control.closest('.ribbon-groups')?.getBoundingClientRect().bottom ?? bottom;
    return new DOMRect(left, ribbon, width, 0);
  },
});
