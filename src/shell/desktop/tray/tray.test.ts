/*
 * Runs the Linux tray icon against a real, private message bus. The test plays the panel on one
 * connection, the icon registers with it from another, and gdbus then reads looks and menu and
 * sends clicks as a third party. The steps build on each other: the bus address must be in the
 * environment before any connection opens, and the name that the icon registers is the one gdbus
 * calls.
 */
import assert from 'node:assert/strict';
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { after, before, test } from 'node:test';
import { SessionBus } from '#shell/desktop/bus/session-bus.ts';
import { runProgram } from '#shell/desktop/run-program.ts';
import { StatusNotifier } from './status-notifier.ts';

/**
 * spawnSync sets error when a program can't be started, so one missing program is enough to skip.
 */
const isMissing = ['dbus-daemon', 'gdbus'].some(name => spawnSync(name, ['--version']).error);
const options = { skip: isMissing && 'There is no message bus here.' };
let daemon: ChildProcess | undefined;

before(async () => {
  if (isMissing) return;
  daemon = spawn('dbus-daemon', ['--session', '--nofork', '--print-address']);
  // The daemon prints its address once it listens, so waiting for that line also waits for the
  // bus.
  const [address] = await once(daemon.stdout!, 'data');
  // The gdbus processes inherit this variable and so reach the same bus.
  process.env.DBUS_SESSION_BUS_ADDRESS = String(address).trim();
});
after(() => daemon?.kill());

test('the panel finds the icon with its menu, and a click there arrives', options, async t => {
  // The panel, with a bus connection of its own.
  const panel = await SessionBus.open();
  const registered = Promise.withResolvers<string>();
  panel.answer('/StatusNotifierWatcher', 'org.kde.StatusNotifierWatcher', {
    RegisterStatusNotifierItem(name) {
      registered.resolve(String(name));
      return undefined;
    },
  });
  const tray = new StatusNotifier();
  // Runs after a failed assertion too, so that neither connection stays open.
  t.after(() => {
    tray.show(undefined);
    panel.close();
  });
  const clicks = { opened: 0, chosen: 0 };
  const items = [{ label: 'Open_it “now”', click: () => clicks.chosen++ }, undefined];
  // Nobody owns the panel's name yet, so the first registration fails and the later one has to
  // come from the watch on that name.
  tray.show({ tooltip: '2 chats', asks: true, open: () => clicks.opened++, items });
  // It appears also for a panel that comes later.
  await panel.takeName('org.kde.StatusNotifierWatcher');
  const name = await registered.promise;

  // Asked by another program, which reads the messages in its own way.
  const asked = async (path: string, method: string, ...given: string[]) => {
    const where = ['--session', `--dest=${name}`, `--object-path=${path}`, `--method=${method}`];
    // The -- lets a value such as -1 through, which would otherwise be read as an option.
    return (await runProgram('gdbus', ['call', ...where, '--', ...given])).trim();
  };
  // GetAll takes an interface name but the icon doesn't look at it, so x will do.
  const looks = await asked('/StatusNotifierItem', 'org.freedesktop.DBus.Properties.GetAll', 'x');
  assert.match(
    looks,
    /'Status': <'NeedsAttention'>.*'ToolTip': <\('kestro', @a\(iiay\) \[\], 'kestro', '2 chats'\)>/,
  );
  const layout = await asked('/MenuBar', 'com.canonical.dbusmenu.GetLayout', '0', '-1', '[]');
  // The underscore arrives doubled, and the undefined item becomes separator number 2.
  assert.match(layout, /<\(1, \{'label': <'Open__it “now”'>\}, @av \[\]\)>, <\(2, \{'type': <'separator'>\}/);
  // Only the id and the event name count; the last two values just complete the call's signature.
  await asked('/MenuBar', 'com.canonical.dbusmenu.Event', '1', 'clicked', '<0>', '0');
  await asked('/StatusNotifierItem', 'org.kde.StatusNotifierItem.Activate', '0', '0');
  assert.deepEqual(clicks, { opened: 1, chosen: 1 });
  // There are two entries, so 9 finds none and its label comes back empty.
  assert.equal(await asked('/MenuBar', 'com.canonical.dbusmenu.GetProperty', '9', 'label'), "(<''>,)");
});
