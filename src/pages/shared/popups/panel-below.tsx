// A panel that opens below a button and keeps the keyboard until it closes.
import { Popover, PopoverSurface, PopoverTrigger } from '@fluentui/react-components';
import { cloneElement, type ReactElement, type ReactNode, useEffect, useId, useRef, useState } from 'react';

/** What stands in the panel is made anew each time it opens, and gets the call that closes it. */
export function PanelBelow({
  button,
  align = 'start',
  look,
  children,
}: {
  readonly button: ReactElement<{ readonly id?: string }>;
  /** The edge of the button with which the panel is in line. */
  readonly align?: 'start' | 'end';
  /** The panel's style. */
  readonly look: string;
  readonly children: (close: () => void) => ReactNode;
}) {
  const [open, setOpen] = useState(false);
  const id = useId();
  const panel = useRef<HTMLDivElement>(null);
  // The keyboard begins at what counts now, not at the first choice.
  useEffect(() => {
    if (open)
      panel.current?.querySelector<HTMLElement>(':scope > [role=listbox] > [aria-selected=true]')?.focus();
  }, [open]);
  return (
    <Popover
      open={open}
      onOpenChange={(_, data) => setOpen(data.open)}
      positioning={{ position: 'below', align }}
      trapFocus
    >
      <PopoverTrigger disableButtonEnhancement>{cloneElement(button, { id })}</PopoverTrigger>
      <PopoverSurface ref={panel} className={look} aria-labelledby={id}>
        {children(() => setOpen(false))}
      </PopoverSurface>
    </Popover>
  );
}
