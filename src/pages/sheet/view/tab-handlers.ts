// What is done with sheets by way of their tabs.
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { structureIsProtected } from '#xlsx/edit/protection/may-edit.ts';
import { tabMenu } from './commands/menus.ts';
import type { SheetMenus } from './sheet-menus.ts';
import type { TabHandlers } from './sheet-tabs.ts';

export function tabHandlers(view: SheetEditor, menus: SheetMenus): TabHandlers {
  const { client, typing } = view;
  /** Behind all that was typed before. */
  const press = (go: () => Promise<unknown> | undefined) =>
    view.do(Promise.resolve(typing.pending.after(go)));
  /** A formula goes on with cells of the other sheet; any other text belongs to its own cell. */
  const show = (id: number) => {
    const turn = () => client.run('showSheet', id);
    press(() => (typing.picks ? turn() : typing.leave(turn)));
  };
  return {
    show,
    // A formula that is being typed names cells of all these sheets; an entry goes into its own cell first.
    group: (id, through) =>
      press(() => {
        if (!typing.picks) return typing.leave(() => client.run('groupSheet', id, through));
        if (through) typing.picked(client.run('spanSheets', id, typing.goesOn));
        return undefined;
      }),
    mayRename() {
      const isProtected = view.sheet?.protection.structure === true;
      if (isProtected) view.host.notify(structureIsProtected().message);
      return !isProtected;
    },
    rename: (id, name) => view.do(nameSheet(view, id, name)),
    move: (id, to) => view.do(client.run('placeSheet', id, to)),
    copy: (id, to) => view.do(client.run('copySheetTo', id, to)),
    add: () => {
      view.do(typing.leave(() => client.run('addSheet')));
      view.focus();
    },
    menu: (_id, x, y) => menus.open({ x, y }, tabMenu),
    list: (x, y) => menus.listSheets({ x, y }, 'visible', show),
    leave: () => {
      if (!view.hasDialog) view.focus();
    },
  };
}

/** A name that can't be stays in its field, to be corrected. */
async function nameSheet({ client, host, tabs }: SheetEditor, id: number, name: string): Promise<void> {
  try {
    await client.run('nameSheet', id, name);
  } catch (error) {
    await host.showError(error);
    // The message gives the keys back first.
    setTimeout(() => tabs.rename(id, name));
  }
}
