// A color among the fields of a dialog.
import { Popover, PopoverSurface, PopoverTrigger } from '@fluentui/react-components';
import { useState } from 'react';
import { Icon } from '#pages/workbench/icon.tsx';
import { ColorChoices } from './color-choices.tsx';

/** `value` and what is chosen are written as `#RRGGBB`. */
export function ColorField({
  label,
  value,
  choose,
}: {
  readonly label: string;
  readonly value: string;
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
      <PopoverTrigger disableButtonEnhancement>
        <button type="button" className="color-field" aria-label={`${label} ${value}`} title={label}>
          <span style={{ background: value }} />
          <Icon name="ChevronDown" />
        </button>
      </PopoverTrigger>
      <PopoverSurface className="color-choices">
        <ColorChoices value={value} take={take} />
      </PopoverSurface>
    </Popover>
  );
}
