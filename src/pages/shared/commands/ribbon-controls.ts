// Short forms for the controls of a ribbon.
import type { RibbonControl } from './ribbon.ts';

/** `text` shows the label beside the icon. */
export const button = (command: string, text = false): RibbonControl => ({ kind: 'button', command, text });

export const large = (command: string): RibbonControl => ({ kind: 'button', command, large: true });

export const toggle = (command: string, text = false): RibbonControl => ({ kind: 'toggle', command, text });

export const menu = (
  label: string,
  icon: string,
  commands: readonly string[],
  isLarge = false,
): RibbonControl => ({ kind: 'menu', label, icon, commands, large: isLarge });

/** A small menu whose icon is like others: its name stands beside it where there is room. */
export const named = (label: string, icon: string, commands: readonly string[]): RibbonControl => ({
  kind: 'menu',
  label,
  icon,
  commands,
  named: true,
});

/** What follows stands in the lower row. */
export const rows: RibbonControl = { kind: 'break' };
