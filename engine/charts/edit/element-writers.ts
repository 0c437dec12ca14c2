// Elements of a chart are changed by a table of writers, one for each kind of name.
import type { ElementName } from '#charts/model/places.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import type { EditHost } from './edit-host.ts';
import type { AnyChange } from './element-change.ts';

/** `numbers` are those in the element's name; without a change the element goes. */
export type ElementWriter = (
  root: LosslessNode,
  numbers: readonly number[],
  change: AnyChange | null,
  host: EditHost,
) => void;

/** By the form of their names, with # for numbers. */
export type ElementWriters = Readonly<Record<string, ElementWriter>>;

/** Answers what changes an element by its name; elements that no writer knows are refused. */
export const elementWriter =
  (writers: ElementWriters) =>
  (root: LosslessNode, name: ElementName, change: AnyChange | null, host: EditHost): void => {
    const write = writers[name.replace(/\d+/g, '#')];
    if (!write) {
      const names = Object.keys(writers).join(', ');
      throw new ChartEditError(
        tr('This chart has no “{name}” to be changed, only {names}.', { name, names }),
      );
    }
    write(root, (name.match(/\d+/g) ?? []).map(Number), change, host);
  };
