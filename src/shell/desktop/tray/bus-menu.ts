// The menu of the icon, as panels ask for it: entry by entry, numbered from 1 below the menu itself.
import type { BusMethods } from '#shell/desktop/bus/session-bus.ts';
import type { BusValue, Variant } from '#shell/desktop/bus/wire.ts';
import type { TrayContent } from '#shell/shell.ts';

type Items = TrayContent['items'];
type Properties = readonly (readonly [string, Variant])[];

/**
 * Properties of entry 0, the menu itself, which tell the panel that it has entries below.
 */
const whole: Properties = [['children-display', { signature: 's', value: 'submenu' }]];

const propertiesOf = (item: Items[number]): Properties =>
  item
    ? // One underscore would mark the letter behind it.
      [['label', { signature: 's', value: item.label.replaceAll('_', '__') }]]
    : [['type', { signature: 's', value: 'separator' }]];

/**
 * Both arguments are functions, so that each request reads the content of that moment, not that of
 * the time when the methods were registered.
 */
export function menuMethods(items: () => Items, revision: () => number): BusMethods {
  // Id 3 reads items()[2]; a number beyond the list finds nothing and is described like a
  // separator.
  const of = (id: BusValue | undefined): Properties =>
    id === 0 ? whole : propertiesOf(items()[Number(id) - 1]);
  const click = (id: BusValue | undefined, event: BusValue | undefined) => {
    // Separators, the menu itself and unknown numbers have nothing to click, and other events such
    // as hovering are passed over.
    if (event === 'clicked') items()[Number(id) - 1]?.click();
  };
  return {
    GetLayout(parent) {
      // Entries have no submenus, so only the menu itself has children; the depth and the property
      // names that a panel sends are not looked at.
      const entries = parent === 0 ? items() : [];
      const children = entries.map((item, at) => ({
        signature: '(ia{sv}av)',
        value: [at + 1, propertiesOf(item), []],
      }));
      // The revision is the counter that LayoutUpdated announces, by which a panel can tell
      // whether its layout is current.
      return { signature: 'u(ia{sv}av)', body: [revision(), [parent!, of(parent), children]] };
    },
    GetGroupProperties(ids) {
      // An empty list asks for all entries, so two items give the ids 1 and 2.
      const asked =
        (ids as readonly number[]).length > 0 ? (ids as readonly number[]) : items().map((_, at) => at + 1);
      return { signature: 'a(ia{sv})', body: [asked.map(id => [id, of(id)])] };
    },
    GetProperty(id, name) {
      const found = of(id).find(([property]) => property === name);
      // A property that the entry lacks is answered with empty text, not with an error.
      return { signature: 'v', body: [found?.[1] ?? { signature: 's', value: '' }] };
    },
    Event(id, event) {
      click(id, event);
      return undefined;
    },
    EventGroup(events) {
      for (const [id, event] of events as readonly (readonly BusValue[])[]) click(id, event);
      // The empty list reports no id as unknown, even where there was no entry to click.
      return { signature: 'ai', body: [[]] };
    },
    // Nothing is built on opening, so the panel need not fetch the layout again; changes are
    // announced by signal.
    AboutToShow: () => ({ signature: 'b', body: [false] }),
    AboutToShowGroup: () => ({ signature: 'aiai', body: [[], []] }),
  };
}
