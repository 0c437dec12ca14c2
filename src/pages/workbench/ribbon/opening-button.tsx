// A button of the ribbon that opens a menu or a panel.
import type { ComponentProps } from 'react';
import { Icon } from '#pages/shared/icons/icon.tsx';

/** Takes what a trigger adds to its button. `name` says what it opens, also where no `label` does. */
export function OpeningButton({
  name,
  label,
  icon,
  large = false,
  roomy = false,
  ...button
}: ComponentProps<'button'> & {
  readonly name: string;
  readonly label?: string | undefined;
  readonly icon?: string | undefined;
  readonly large?: boolean | undefined;
  /** Its name stands beside the icon where there is room. */
  readonly roomy?: boolean;
}) {
  return (
    <button
      type="button"
      className="ribbon-button"
      data-large={large}
      data-key-tip=""
      // A screen reader would say both where the label says the same.
      title={label === name ? undefined : name}
      {...button}
    >
      <Icon name={icon} size={large ? 'large' : 'small'} />
      {label && <span>{label}</span>}
      {roomy && !label && <span className="ribbon-room-name">{name}</span>}
      <span className="chevron">
        <Icon name="ChevronDown" />
      </span>
    </button>
  );
}
