// Where the commands of tables stand: their groups in the ribbon, and their lines in context menus.
import type { Places } from './command-table.ts';
import type { RibbonGroup, RibbonTab } from './ribbon.ts';

/** The ribbon with the groups that tables add to its tabs. */
export const withGroups = (tabs: readonly RibbonTab[], tables: readonly Places[]): readonly RibbonTab[] =>
  tabs.map(tab => ({
    ...tab,
    groups: tables.flatMap(({ ribbon }) => ribbon?.[tab.id] ?? []).reduce(withGroup, tab.groups),
  }));

function withGroup(groups: readonly RibbonGroup[], added: RibbonGroup): readonly RibbonGroup[] {
  const at = groups.findIndex(({ label }) => label === added.label);
  const known = groups[at];
  if (!known) return [...groups, added];
  return groups.with(at, { ...known, controls: [...known.controls, ...added.controls] });
}

/** What tables offer in the context menu of that name, with a line before each. */
export const menuLines = (name: string, tables: readonly Places[]): readonly string[] =>
  tables.flatMap(({ menus }) => (menus?.[name] ? ['', ...menus[name]] : []));
