// A color among the fields of a dialog.
import { Icon } from '#pages/shared/icons/icon.tsx';
import { ColorPopover } from './color-popover.tsx';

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
  return (
    <ColorPopover value={value} choose={choose}>
      <button type="button" className="color-field" aria-label={`${label} ${value}`} title={label}>
        <span style={{ background: value }} />
        <Icon name="ChevronDown" />
      </button>
    </ColorPopover>
  );
}
