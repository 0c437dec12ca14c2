// A calendar that opens at a point: month by month, in the words and with the weeks of the person's region.
import { region } from '#pages/shared/settings/settings.ts';
import { tr } from '#types/tr.ts';
import { placePanel, showPanel } from './popup-panel.ts';

/** How far a key leads from the day that has the keyboard, in days or months. */
const steps: Readonly<Record<string, readonly [days: number, months: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [-7, 0],
  ArrowDown: [7, 0],
  PageUp: [0, -1],
  PageDown: [0, 1],
};
const dayMs = 86_400_000;

/**
 * Begins at `day`, such as "2026-04-03", or today. `leave` hears that Escape closed it, or the first letter of a day that
 * is rather typed. Colors come from `host`, the element over which it opens.
 */
export function openCalendar(
  host: HTMLElement,
  point: { readonly x: number; readonly y: number },
  day: string,
  take: (day: string) => void,
  leave: (typed: string) => void,
): void {
  const calendar = document.createElement('div');
  calendar.className = 'popup-calendar';
  calendar.role = 'dialog';
  calendar.ariaLabel = tr('Calendar');
  // The calendar has to be in the document before `show` runs, or its day couldn't take the focus.
  // A press elsewhere closes it without calling `take` or `leave`.
  const close = showPanel(host, calendar);
  const today = startOfDay(new Date());
  // Text that is no date gives NaN: the calendar then begins at today, and no day is marked as
  // chosen, since NaN equals nothing.
  const chosen = Date.parse(`${day.slice(0, 10)}T00:00Z`);
  let shown = Number.isNaN(chosen) ? today : chosen;
  // All buttons are made anew, so the focus has to be set again. Only the day shown has a
  // `tabindex` of 0.
  const show = (time: number) => {
    shown = time;
    calendar.replaceChildren(...monthAround(time, chosen, today));
    calendar.querySelector<HTMLElement>('[tabindex="0"]')?.focus({ preventScroll: true });
  };
  const choose = (time: number) => {
    close();
    take(new Date(time).toISOString().slice(0, 10));
  };

  // Listens on the calendar itself, because `show` replaces the buttons.
  calendar.addEventListener('click', event => {
    const { time, months } = (event.target as Element).closest('button')?.dataset ?? {};
    if (months) show(addMonths(shown, Number(months)));
    else if (time) choose(Number(time));
  });
  calendar.addEventListener('keydown', event => {
    event.stopPropagation();
    const step = steps[event.key];
    // Keys that write something have names of one character. Space and Enter are left to the
    // browser, which presses the button in focus.
    const isTyped = event.key.length === 1 && event.key !== ' ' && !event.ctrlKey && !event.metaKey;
    if (step) show(addMonths(shown, step[1]) + step[0] * dayMs);
    else if (event.key === 'Escape' || isTyped) {
      close();
      leave(isTyped ? event.key : '');
    } else if (event.key === 'Tab') {
      // Tab goes around within the calendar: the two month buttons, the day shown and Today.
      // Backwards from the first, `at(-1)` gives the last.
      const stops = [...calendar.querySelectorAll<HTMLElement>('button:not([tabindex="-1"])')];
      const next = stops.indexOf(document.activeElement as HTMLElement) + (event.shiftKey ? -1 : 1);
      stops.at(next % stops.length)?.focus();
    } else return;
    event.preventDefault();
  });

  // Filled first, as `placePanel` measures the panel to keep it inside the window.
  show(shown);
  placePanel(calendar, point);
}

/** Days are counted in UTC, where each is as long as any other. */
const startOfDay = (now: Date) => Date.UTC(now.getFullYear(), now.getMonth(), now.getDate());

/** The same day of another month, or its last one. */
function addMonths(time: number, months: number): number {
  const date = new Date(time);
  // Day 0 of a month is the last day of the one before, and months past December run into the next
  // year. So 31 January 2026 and one month give 28 February.
  const last = new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + months + 1, 0));
  return last.setUTCDate(Math.min(date.getUTCDate(), last.getUTCDate()));
}

function monthAround(time: number, chosen: number, today: number): readonly HTMLElement[] {
  const text = (options: Intl.DateTimeFormatOptions) => {
    // Fixed to UTC and the Gregorian calendar, so that names agree with the UTC numbers on the
    // buttons in every region.
    const format = new Intl.DateTimeFormat(region(), { ...options, calendar: 'gregory', timeZone: 'UTC' });
    return (at: number) => format.format(at);
  };
  const [monthName, shortDay, longDay] = [
    text({ month: 'long', year: 'numeric' }),
    text({ weekday: 'short' }),
    text({ dateStyle: 'full' }),
  ];
  const first = new Date(time).setUTCDate(1);
  // Goes back to the first day of the week. 1 April 2026 is a Wednesday: with weeks from Monday,
  // (3 - 1 + 7) % 7 = 2 days back, to 30 March.
  const start = first - ((new Date(first).getUTCDay() - firstWeekday() + 7) % 7) * dayMs;
  // Six weeks hold any month, as at most 6 days before it and 31 of its own make 37. The grid thus
  // keeps its number of rows.
  const days = Array.from({ length: 42 }, (_, index) => start + index * dayMs);

  const head = document.createElement('header');
  const title = document.createElement('strong');
  title.ariaLive = 'polite';
  title.textContent = monthName(time);
  head.append(title, turning('‹', tr('Previous month'), -1), turning('›', tr('Next month'), 1));

  const grid = document.createElement('div');
  grid.className = 'popup-calendar-days';
  for (const each of days.slice(0, 7)) {
    const name = document.createElement('span');
    // Each day's label already names its weekday.
    name.ariaHidden = 'true';
    name.textContent = shortDay(each);
    grid.append(name);
  }
  for (const each of days) {
    const button = buttonOf(String(new Date(each).getUTCDate()), longDay(each));
    button.dataset.time = String(each);
    button.tabIndex = each === time ? 0 : -1;
    button.ariaPressed = String(each === chosen);
    if (each === today) button.ariaCurrent = 'date';
    button.classList.toggle('is-beside', new Date(each).getUTCMonth() !== new Date(time).getUTCMonth());
    grid.append(button);
  }

  const now = buttonOf(tr('Today'));
  // Carries a time like the days do, so a click takes today at once instead of only showing it.
  now.dataset.time = String(today);
  return [head, grid, now];
}

function turning(sign: string, label: string, months: number): HTMLButtonElement {
  const button = buttonOf(sign, label);
  button.dataset.months = String(months);
  return button;
}

function buttonOf(text: string, label?: string): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = text;
  if (label) button.ariaLabel = label;
  return button;
}

/** 0 is Sunday. */
function firstWeekday(): number {
  const locale = new Intl.Locale(region()) as Intl.Locale & {
    getWeekInfo?(): { readonly firstDay: number };
    readonly weekInfo?: { readonly firstDay: number };
  };
  // `Intl` counts Sunday as 7, which the remainder in `monthAround` treats like 0. Weeks begin on
  // Monday where the browser tells nothing.
  return (locale.getWeekInfo?.() ?? locale.weekInfo)?.firstDay ?? 1;
}
