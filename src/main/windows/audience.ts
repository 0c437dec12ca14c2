// The window in which an audience sees a slide show, on the display that the presenter doesn't look at. It leads nowhere,
// and closes with the window that it belongs to.
import type { Senders } from '#main/windows/send.ts';
import { audienceChannels } from '#shared/channels/audience.ts';
import {
  type Bounds,
  type Display,
  type Displays,
  displayMatching,
  type Messages,
  type WindowId,
  type Windows,
} from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

const audienceUrl = 'kestro-app://app/audience.html';

/** How the page finds its argument. */
const roadArgument = '--kestro-road=';

/** Nothing tells of a display that was unplugged. */
const lookAgainMs = 2000;

export interface AudienceHost {
  readonly windows: Pick<Windows, 'open' | 'place' | 'bounds' | 'exists' | 'destroy' | 'closed'>;
  readonly displays: Displays;
  readonly messages: Pick<Messages, 'answer' | 'listen'>;
  readonly senders: Pick<Senders, 'sendTo'>;
}

/**
 * Kept under its presenter's id. The timer is held here so that the closed handler can stop it.
 */
interface Audience {
  readonly window: WindowId;
  readonly looking: NodeJS.Timeout;
}

export function answerAudience({ windows, displays, messages, senders }: AudienceHost): void {
  // Holds one show for each presenter. Entries are removed only in the `closed` handler below, so
  // a window that goes by other means than `close` is cleared up in the same way.
  const shows = new Map<WindowId, Audience>();

  // Only destroys the window; the timer, the entry and the message to the presenter are left to
  // the `closed` handler. A presenter without a show falls through to `{}`, and nothing happens.
  const close = async (presenter: WindowId) => {
    const { window } = shows.get(presenter) ?? {};
    if (window !== undefined && windows.exists(window)) await windows.destroy(window);
  };

  messages.answer(audienceChannels.openAudience, async ({ road }, { window: presenter }) => {
    // A second request from the same presenter replaces its show, since the map has room for one.
    await close(presenter);
    const { bounds: own } = await windows.bounds(presenter);
    const display = otherDisplay(await displays.all(), own);
    if (!display) return false;
    const { bounds } = display;
    const window = await windows.open({
      address: audienceUrl,
      title: tr('Slide Show'),
      parent: presenter,
      bounds,
      arguments: [`${roadArgument}${road}`],
    });
    // Compares bounds by value with those the show was opened on, so a display that was moved or
    // changed its resolution counts as gone too.
    const look = async () => {
      const isThere = (await displays.all()).some(each => isSame(each.bounds, bounds));
      if (!isThere) await close(presenter);
    };
    // A failed check is logged and the next tick tries again. `unref` keeps this timer from
    // holding the process alive.
    const looking = setInterval(() => {
      look().catch(error => console.error('[show] The displays can’t be told:', error));
    }, lookAgainMs).unref();
    // Stored before the next await, so that a window closed while it goes full screen is still
    // found by the `closed` handler.
    shows.set(presenter, { window, looking });
    await windows.place(window, { bounds, state: 'fullscreen' });
    return true;
  });

  // The sender is taken as the presenter, so a window without a show of its own closes nothing.
  messages.listen(audienceChannels.closeAudience, (_, { window }) => {
    close(window).catch(error => console.error('[show] The audience’s window stayed open:', error));
  });

  // Runs for every closed window, and matches the audience's window rather than the presenter. If
  // the presenter has left the workbench as well, `sendTo` returns `null` and sends nothing.
  windows.closed(gone => {
    for (const [presenter, { window, looking }] of shows) {
      if (window !== gone) continue;
      clearInterval(looking);
      shows.delete(presenter);
      senders.sendTo(presenter, audienceChannels.audienceClosed, undefined);
    }
  });
}

/** Not the one on which the presenter's window stands. */
function otherDisplay(displays: readonly Display[], own: Bounds): Display | undefined {
  // With a single display that is the presenter's, nothing is left to find and the request is
  // answered with `false`. Where no display matches, `taken` is undefined and the first display is
  // used.
  const taken = displayMatching(displays, own);
  return displays.find(each => each !== taken);
}

const isSame = (a: Bounds, b: Bounds) =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
