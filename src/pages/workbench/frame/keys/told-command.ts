// What is heard of a command that a key ran, where nothing that has the keyboard tells it.
import type { Command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';

const steps = /^edit\.(?:undo|redo)$/;
/** They don't go off by their key. */
const choices = /^align\./;
const switches = /^(?:font\.(?:bold|italic|underline|strike|subscript|superscript)|list\.(?:bullet|number))$/;

/** `command` as it was before: its name tells the step that is taken back, and it is on afterwards if it was off. */
export function toldCommand({ id, label, checked, enabled }: Command): string | undefined {
  if (!enabled) return undefined;
  if (steps.test(id) || choices.test(id)) return label;
  if (!switches.test(id)) return undefined;
  return checked ? tr('{name} off', { name: label }) : tr('{name} on', { name: label });
}
