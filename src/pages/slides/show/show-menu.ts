// What a right click offers while slides are shown.
import { type Command, command } from '#pages/shared/commands/command.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import type { PenKind } from '#pages/slides/ink/pens.ts';
import { toldSlide } from '#pages/slides/stage/told-slide.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';

/** What the menu does with the show. */
export interface LedShow {
  /**
   * Listed in the order given here when the user picks a slide to go to.
   */
  readonly slides: readonly Slide[];
  /**
   * Compared with each slide's own index, not with its place in the list.
   */
  readonly current: number;
  /**
   * Nothing stands for the arrow, whose entry is the checked one then.
   */
  readonly inHand: PenKind | undefined;
  /** Whether there is ink on the slide in front. */
  readonly hasInk: boolean;
  /** What stands in place of the slide. */
  readonly blank: string | undefined;
  step(by: number): void;
  goTo(slide: number): void;
  goBack(): void;
  take(pen: PenKind | undefined): void;
  clearInk(): void;
  toggleBlank(color: string): void;
  end(): void;
}

interface Place {
  readonly x: number;
  readonly y: number;
}

/**
 * The entry without a kind has the id `show.arrow` and hands `undefined` to `take`; the others are
 * named after their kind.
 */
const pens: readonly (readonly [kind: PenKind | undefined, label: string, shortcut: string])[] = [
  [undefined, tr('Arrow ¦pointer'), 'Mod+A'],
  ['pen', tr('Pen'), 'Mod+P'],
  ['highlighter', tr('Highlighter'), 'Mod+I'],
  ['eraser', tr('Eraser'), 'Mod+E'],
];

/**
 * What is checked or enabled is read once, as the menu is built; the show itself is only told
 * something when an entry runs.
 */
export function openShowMenu(host: HTMLElement, at: Place, show: LedShow): void {
  // The check compares strings, so `show.blank` has to hold the very color that was given to
  // `toggleBlank`: `#000` is not `black`.
  const blank = (id: string, label: string, color: string, shortcut: string) =>
    command(`show.${id}`, label, () => show.toggleBlank(color), { checked: show.blank === color, shortcut });
  open(host, at, [
    [
      command('show.next', tr('Next'), () => show.step(1), { shortcut: 'N' }),
      command('show.previous', tr('Previous'), () => show.step(-1), { shortcut: 'P' }),
      command('show.back', tr('Last Slide Viewed'), () => show.goBack()),
      command('show.goTo', tr('Go to Slide…'), () => openSlides(host, at, show)),
    ],
    [
      ...pens.map(([kind, label, shortcut]) =>
        command(`show.${kind ?? 'arrow'}`, label, () => show.take(kind), {
          checked: show.inHand === kind,
          shortcut,
        }),
      ),
      command('show.clearInk', tr('Erase All Ink on Slide'), () => show.clearInk(), {
        enabled: show.hasInk,
        shortcut: 'E',
      }),
    ],
    [blank('black', tr('Black Screen'), '#000', 'B'), blank('white', tr('White Screen'), '#fff', 'W')],
    [command('show.end', tr('End Show'), () => show.end(), { shortcut: 'Esc' })],
  ]);
}

/**
 * Runs from an entry of the first menu and opens a second one at the same place.
 */
function openSlides(host: HTMLElement, at: Place, show: LedShow): void {
  const slides = show.slides.map(slide =>
    command(`show.slide${slide.index}`, toldSlide(slide), () => show.goTo(slide.index), {
      checked: slide.index === show.current,
    }),
  );
  open(host, at, [slides]);
}

/**
 * Ids must differ across all groups, since the map keeps just the last command of an id.
 */
function open(host: HTMLElement, at: Place, groups: readonly (readonly Command[])[]): void {
  const commands = new Map(groups.flat().map(each => [each.id, each]));
  // The groups become one flat list, with an entry of its own ahead of each group, the first
  // included.
  const entries = groups.flatMap(group => ['', ...group.map(({ id }) => id)]);
  // An id that isn't in the map does nothing, and nobody waits for what a command returns.
  openPopupMenu(host, at, entries, commands, id => void commands.get(id)?.run());
}
