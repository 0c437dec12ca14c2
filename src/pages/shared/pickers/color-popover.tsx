// The choice of colors that opens below a button.
import { Popover, PopoverSurface, PopoverTrigger } from '@fluentui/react-components';
import { type ReactElement, useState } from 'react';
import { ColorChoices, type ColorOffer } from './color-choices.tsx';

/** `children` is the button; a choice closes what it opened. */
export function ColorPopover({
  children,
  choose,
  ...offer
}: ColorOffer & {
  readonly children: ReactElement;
  readonly value: string | undefined;
  readonly choose: (color: string) => void;
}) {
  const [open, setOpen] = useState(false);
  const take = (color: string) => {
    setOpen(false);
    choose(color);
  };
  return (
    <Popover
      open={open}
      onOpenChange={(_, data) => setOpen(data.open)}
      positioning={{ position: 'below', align: 'start' }}
      trapFocus
    >
      <PopoverTrigger disableButtonEnhancement>{children}</PopoverTrigger>
      <PopoverSurface className="color-choices">
        <ColorChoices {...offer} take={take} />
      </PopoverSurface>
    </Popover>
  );
}
