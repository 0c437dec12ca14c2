// The choice of colors that opens below a button.
import type { ReactElement } from 'react';
import { PanelBelow } from '#pages/shared/popups/panel-below.tsx';
import { ColorChoices, type ColorOffer } from './color-choices.tsx';

/** `children` is the button; a choice closes what it opened. */
export function ColorPopover({
  children,
  choose,
  ...offer
}: ColorOffer & {
  readonly children: ReactElement<{ readonly id?: string }>;
  readonly value: string | undefined;
  readonly choose: (color: string) => void;
}) {
  return (
    <PanelBelow button={children} look="color-choices">
      {close => (
        <ColorChoices
          {...offer}
          take={color => {
            close();
            choose(color);
          }}
        />
      )}
    </PanelBelow>
  );
}
