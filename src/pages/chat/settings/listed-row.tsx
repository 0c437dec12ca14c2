// One thing in a list of the Settings page: its name, what is to be known of it, and what can be done with it.
import { Switch } from '@fluentui/react-components';
import type { ReactNode } from 'react';

export function ListedRow({
  name,
  told,
  isOn,
  turn,
  actions,
  children,
}: {
  readonly name: string;
  readonly told?: ReactNode;
  /** There where it can be switched off. */
  readonly isOn?: boolean;
  readonly turn?: (on: boolean) => void;
  readonly actions?: ReactNode;
  readonly children?: ReactNode;
}) {
  return (
    <li className="settings-row">
      <div>
        <strong>{name}</strong>
        {told && <small>{told}</small>}
      </div>
      {turn && (
        <Switch
          aria-label={name}
          checked={isOn === true}
          onChange={(_, { checked }) => turn(checked === true)}
        />
      )}
      {actions && <div className="chat-buttons">{actions}</div>}
      {children}
    </li>
  );
}
