// A panel that opens below a button and keeps the keyboard until it closes.
import { Popover, PopoverSurface, PopoverTrigger } from '@fluentui/react-components';
import { type ReactElement, type ReactNode, useState } from 'react';

/** What stands in the panel is made anew each time it opens, and gets the call that closes it. */
export function PanelBelow({
  button,
  align = 'start',
  look,
  children,
}: {
  readonly button: ReactElement;
  /** The edge of the button with which the panel is in line. */
  readonly align?: 'start' | 'end';
  /** The panel's style. */
  readonly look: string;
  readonly children: (close: () => void) => ReactNode;
}) {
  const [open, setOpen] = useState(false);
  return (
    <Popover
      open={open}
      onOpenChange={(_, data) => setOpen(data.open)}
      positioning={{ position: 'below', align }}
      trapFocus
    >
      <PopoverTrigger disableButtonEnhancement>{button}</PopoverTrigger>
      <PopoverSurface className={look}>{children(() => setOpen(false))}</PopoverSurface>
    </Popover>
  );
}
