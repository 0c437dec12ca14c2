// The icon on Linux desktops: their panel asks for its looks and its menu over the message bus.
import { type BusMember, SessionBus } from '#shell/desktop/bus/session-bus.ts';
import type { BusValue, Variant } from '#shell/desktop/bus/wire.ts';
import type { Tray, TrayContent } from '#shell/shell.ts';
import { menuMethods } from './bus-menu.ts';

const item = { path: '/StatusNotifierItem', interface: 'org.kde.StatusNotifierItem' };
const menu = { path: '/MenuBar', interface: 'com.canonical.dbusmenu' };
const properties = 'org.freedesktop.DBus.Properties';
const panel = 'org.kde.StatusNotifierWatcher';

const text = (value: string): Variant => ({ signature: 's', value });

/**
 * Made anew from the content for each request. Both icon names are the same, so asks shows in
 * Status alone, and the tooltip text is the last of the four parts of ToolTip.
 */
const looksOf = ({ tooltip, asks }: TrayContent): Readonly<Record<string, Variant>> => ({
  Category: text('ApplicationStatus'),
  Id: text('kestro'),
  Title: text('kestro'),
  Status: text(asks ? 'NeedsAttention' : 'Active'),
  IconName: text('kestro'),
  AttentionIconName: text('kestro'),
  ToolTip: { signature: '(sa(iiay)ss)', value: ['kestro', [], 'kestro', tooltip] },
  ItemIsMenu: { signature: 'b', value: false },
  Menu: { signature: 'o', value: menu.path },
});

/**
 * Keeps the latest content and lets the panel fetch it: show() stores it and sends signals, and
 * the methods registered in #answer read the stored content whenever they are called. One
 * connection serves from the first content until show(undefined).
 */
export class StatusNotifier implements Tray {
  #content: TrayContent | undefined;
  /**
   * Unset while no icon is wanted; a promise of undefined means that the bus could not be opened.
   */
  #bus: Promise<SessionBus | undefined> | undefined;
  #revision = 1;

  show(content: TrayContent | undefined): void {
    this.#content = content;
    // Raised before the signals go out, since LayoutUpdated carries the new number and GetLayout
    // answers with the same one.
    this.#revision += 1;
    if (content) {
      // Later calls reuse this promise, also while it is pending or after it failed; only hiding
      // the icon clears it for a fresh try.
      this.#bus ??= this.#appear();
      // This signal carries no value, so the panel asks for the tooltip again, whereas NewStatus
      // brings the status with it and must agree with looksOf.
      this.#tell({ ...item, member: 'NewToolTip' });
      const status = content.asks ? 'NeedsAttention' : 'Active';
      this.#tell({ ...item, member: 'NewStatus', signature: 's', body: [status] });
      this.#tell({ ...menu, member: 'LayoutUpdated', signature: 'ui', body: [this.#revision, 0] });
    } else {
      // The panel takes away what has left the bus.
      void this.#bus?.then(bus => bus?.close());
      // The next content opens a new connection. The close above waits on the old promise, so a
      // bus that is still being opened gets closed too.
      this.#bus = undefined;
    }
  }

  #tell(signal: BusMember): void {
    // Signals wait until #appear has finished, first registration included, and go out in the
    // order of the calls; without a bus they are dropped.
    void this.#bus?.then(bus => bus?.signal(signal));
  }

  async #appear(): Promise<SessionBus | undefined> {
    try {
      const bus = await SessionBus.open();
      // The answers must stand before the registration, because a panel may ask for the looks as
      // soon as it learns the name.
      this.#answer(bus);
      const register = async () => {
        const body = [bus.name];
        const member = 'RegisterStatusNotifierItem';
        const called = { path: '/StatusNotifierWatcher', interface: panel, member, signature: 's', body };
        // A desktop without such a panel may get one later.
        await bus.call({ ...called, destination: panel }).catch(() => {});
      };
      // Watching starts before the first attempt, so that a panel arriving between the two is not
      // missed.
      await bus.whenThere(panel, () => void register());
      await register();
      return bus;
    } catch (error) {
      // No failure leaves this method: without a bus the application goes on without an icon.
      console.warn('[tray] no icon is shown:', (error as Error).message);
      return undefined;
    }
  }

  #answer(bus: SessionBus): void {
    const content = () => this.#content;
    // After show(undefined) there is no content, and a request that still arrives gets no
    // properties.
    const looks = () => {
      const shown = content();
      return shown ? looksOf(shown) : {};
    };
    const open = () => {
      content()?.open();
      return undefined;
    };
    bus.answer(item.path, item.interface, {
      Activate: open,
      SecondaryActivate: open,
      Scroll: () => undefined,
    });
    bus.answer(item.path, properties, {
      // An unknown name gets empty text instead of an error.
      Get: (_, name) => ({ signature: 'v', body: [looks()[String(name)] ?? text('')] }),
      // A dictionary goes over the bus as a list of name and value pairs, which is what
      // Object.entries gives.
      GetAll: () => ({ signature: 'a{sv}', body: [Object.entries(looks()) as unknown as BusValue] }),
    });
    bus.answer(
      menu.path,
      menu.interface,
      menuMethods(
        () => content()?.items ?? [],
        () => this.#revision,
      ),
    );
    const version: Variant = { signature: 'u', value: 3 };
    bus.answer(menu.path, properties, {
      // Any name other than Version is answered with normal, so a further property needs a case
      // here and an entry in GetAll.
      Get: (_, name) => ({ signature: 'v', body: [name === 'Version' ? version : text('normal')] }),
      GetAll: () => ({
        signature: 'a{sv}',
        body: [
          [
            ['Version', version],
            ['Status', text('normal')],
          ],
        ],
      }),
    });
  }
}
