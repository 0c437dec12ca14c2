// The application's menu, which the main process keeps and the window draws.
import {
  Menu,
  MenuDivider,
  MenuItem,
  MenuItemCheckbox,
  MenuList,
  MenuPopover,
  MenuTrigger,
} from '@fluentui/react-components';
import { type KeyboardEvent, useState } from 'react';
import { shownShortcut } from '#pages/shared/commands/shortcuts.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import type { ShownItem } from '#pages/workbench/state/menu-model.ts';
import { tr } from '#types/tr.ts';

/**
 * Draws the menu titles as a row of buttons, each with a popover of items, and hands a chosen item
 * to the `choose` callback. MenuBar keeps the id of the one open menu, so opening another closes
 * the first. MenuItems and Submenu call each other, which lets menus nest to whatever depth the
 * items have. Keys take two ways: left and right arrows go between the titles, while letters are
 * caught by the list they were pressed in.
 */
type Choose = (item: ShownItem) => void;

export function MenuBar({
  items,
  choose,
}: {
  readonly items: readonly ShownItem[];
  readonly choose: Choose;
}) {
  // The id of the open menu, or undefined while all are closed; a single value keeps two from
  // being open together.
  const [open, setOpen] = useState<string>();
  const openBeside = (event: KeyboardEvent, id: string) => {
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    // Within an open menu, these keys belong to its submenus first.
    const target = event.target as HTMLElement;
    // Goes on only for an arrow that nothing has handled yet, pressed on a title or inside a menu.
    if (!step || event.defaultPrevented || (target.role !== 'menuitem' && !target.closest('[role=menu]')))
      return;
    // Right on an item that has a submenu opens that submenu, so the bar must not move on to the
    // next title.
    if (step > 0 && open && target.ariaHasPopup === 'menu' && target.closest('[role=menu]')) return;
    const at = items.findIndex(item => item.id === id);
    // Adding the length keeps the index from going negative: with 5 titles, left from the first
    // gives (0 - 1 + 5) % 5 = 4, the last.
    const next = items[(at + step + items.length) % items.length];
    // With a menu open, the neighbour's menu opens in its place; with none open, only the focus
    // moves, found by the id each title button carries.
    if (open) setOpen(next.id);
    else document.getElementById(`menu-${next.id}`)?.focus();
  };
  return (
    <div className="menu-bar" role="menubar" aria-label={tr('Menu')}>
      {items.map((item, place) => (
        <Menu
          key={item.id}
          open={open === item.id}
          onOpenChange={(_, { open: opens }) => setOpen(opens ? item.id : undefined)}
          checkedValues={checkedIn(item)}
          positioning={{ position: 'below', align: 'start', offset: 2 }}
          hasIcons
          hasCheckmarks={item.submenu?.some(({ kind }) => kind === 'check')}
        >
          <MenuTrigger disableButtonEnhancement>
            <button
              type="button"
              role="menuitem"
              id={`menu-${item.id}`}
              className="menu-title"
              data-key-tip={item.accessKey}
              data-choice={item.id}
              tabIndex={place === 0 ? 0 : -1}
              onPointerEnter={() => open && setOpen(item.id)}
              onKeyDown={event => openBeside(event, item.id)}
            >
              {item.text}
            </button>
          </MenuTrigger>
          <MenuPopover onKeyDown={event => openBeside(event, item.id)}>
            <MenuItems items={item.submenu ?? []} choose={choose} />
          </MenuPopover>
        </Menu>
      ))}
    </div>
  );
}

/**
 * The key `checks` has to match the `name` of the checkbox items in MenuItems, or no item would
 * show its check mark.
 */
const checkedIn = ({ submenu = [] }: ShownItem) => ({
  checks: submenu.filter(item => item.checked).map(({ id }) => id),
});

/**
 * An item's letter chooses it, or the first one of its name where none is marked. Where several have the same one, the
 * keyboard goes from one to the next.
 */
function pressLetter(event: KeyboardEvent<HTMLElement>): void {
  // Named keys such as Enter or ArrowDown have more than one character and stay with the menu's
  // own handling.
  if (event.key.length !== 1 || event.ctrlKey || event.metaKey) return;
  // Keys of an open submenu come by here, too.
  if ((event.target as Element).closest('[role=menu]') !== event.currentTarget) return;
  // The pressed key is lowered but the items' access keys are not, so those have to be lower case
  // to match.
  const letter = event.key.toLowerCase();
  const usable = [
    ...event.currentTarget.querySelectorAll<HTMLElement>('[role^=menuitem]:not([aria-disabled="true"])'),
  ];
  const marked = usable.filter(({ dataset }) => dataset.accessKey === letter);
  const items = marked.length
    ? marked
    : usable.filter(
        ({ dataset, textContent }) => !dataset.accessKey && textContent?.toLowerCase().startsWith(letter),
      );
  // Without a focused match, indexOf gives -1 and the first is taken; from the last of three, (2 +
  // 1) % 3 leads back to 0. With no match, the remainder by zero is NaN and `next` is undefined.
  const next = items[(items.indexOf(document.activeElement as HTMLElement) + 1) % items.length];
  if (!next) return;
  event.preventDefault();
  // This runs in the capture phase, so stopping here keeps the letter from the handlers of the
  // list and its items.
  event.stopPropagation();
  next.focus();
  // A letter that several items share only moves the focus, and Enter then chooses.
  if (items.length === 1) next.click();
}

/** The letter is underlined for those who use the keyboard. */
function Labelled({ item: { text, accessKey } }: { readonly item: ShownItem }) {
  // The first occurrence counts: "Save As" with the letter "a" gives 1. A letter that the text
  // lacks gives -1, and the text stays plain.
  const at = accessKey ? text.toLowerCase().indexOf(accessKey) : -1;
  if (at < 0) return text;
  return (
    <>
      {text.slice(0, at)}
      <span className="access-key">{text[at]}</span>
      {text.slice(at + 1)}
    </>
  );
}

function MenuItems({ items, choose }: { readonly items: readonly ShownItem[]; readonly choose: Choose }) {
  return (
    <MenuList onKeyDownCapture={pressLetter}>
      {items.map((item, place) => {
        // A separator takes its key from the item before it, so it can't be the first in a list.
        if (item.kind === 'separator') return <MenuDivider key={`after-${items[place - 1].id}`} />;
        if (item.submenu) return <Submenu key={item.id} item={item} choose={choose} />;
        const common = {
          disabled: !item.enabled,
          secondaryContent: shownShortcut(item.shortcut),
          onClick: () => choose(item),
          persistOnClick: false,
          'data-access-key': item.accessKey,
          'aria-keyshortcuts': item.accessKey,
          children: <Labelled item={item} />,
        };
        // Separators and submenus have returned by now; whatever isn't `normal` is drawn as a
        // checkbox.
        return item.kind === 'normal' ? (
          <MenuItem key={item.id} icon={item.icon ? <Icon name={item.icon} /> : undefined} {...common} />
        ) : (
          <MenuItemCheckbox key={item.id} name="checks" value={item.id} {...common} />
        );
      })}
    </MenuList>
  );
}

function Submenu({ item, choose }: { readonly item: ShownItem; readonly choose: Choose }) {
  return (
    <Menu
      hasIcons
      hasCheckmarks={item.submenu?.some(({ kind }) => kind === 'check')}
      checkedValues={checkedIn(item)}
    >
      <MenuTrigger disableButtonEnhancement>
        <MenuItem
          disabled={!item.enabled}
          data-access-key={item.accessKey}
          aria-keyshortcuts={item.accessKey}
        >
          <Labelled item={item} />
        </MenuItem>
      </MenuTrigger>
      <MenuPopover>
        <MenuItems items={item.submenu ?? []} choose={choose} />
      </MenuPopover>
    </Menu>
  );
}
