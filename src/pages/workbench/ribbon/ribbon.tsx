// The ribbon: the front document's commands in tabs and groups. Groups that don't fit fold into one button each.
import {
  type KeyboardEvent,
  type KeyboardEventHandler,
  memo,
  useCallback,
  useContext,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { RibbonGroup, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { PanelBelow } from '#pages/shared/popups/panel-below.tsx';
import { useStore } from '#pages/shared/store.ts';
import { useFrontTab, useFrontView, useShownCommands } from '#pages/workbench/frame/use-workbench.ts';
import { tr } from '#types/tr.ts';
import { ControlLetters, controlKey, groupKey, lettersWithin } from './control-letters.ts';
import { RibbonButton, RibbonControlView } from './controls.tsx';
import { allOpen, fitFurther } from './fitting-groups.ts';
import { ribbonFolded, useLeavingTab } from './folding.ts';
import { ribbonBlocks, smallBlocks } from './group-rows.ts';
import { enterRibbon, moveByArrows, moveInRibbon } from './ribbon-keys.ts';
import { baring, folding, shrinking, stepsOf, withoutNames } from './saving-steps.ts';
import { tabLetters } from './tab-letters.ts';
import { CommandChosen } from './use-run.ts';

/**
 * The order counts: the first command that is shown carries 1 in `data-letters`, the next 2, and
 * so on. If one isn't shown, those after it move up.
 */
const quickCommands = ['file.save', 'file.autoSave', 'edit.undo', 'edit.redo'];

/** Each document has its own, and begins with its first one or the one that it asks for. */
interface ChosenTab {
  /**
   * The id of the tab in front. If it is unset or no longer among the tabs, the first tab stands
   * in for it.
   */
  readonly chosen?: string | undefined;
  /** The tab that asks to be in front, and for what. */
  readonly opening?: string | undefined;
  /** The tab that came to the front by itself, until it is gone, and the one that it took the place of. */
  readonly opened?: string | undefined;
  readonly before?: string | undefined;
}

export function Ribbon() {
  const view = useFrontView();
  const inFront = useFrontTab();
  const quick = useShownCommands(quickCommands);
  // Kept by the id of the front tab, so that each document finds its own ribbon tab again. Without
  // a front tab the key is an empty string.
  const [byDocument, setByDocument] = useState<Readonly<Record<string, ChosenTab>>>({});
  const id = inFront?.id ?? '';
  // Read only until something is remembered for this document; from then on its own entry counts.
  const first = inFront?.phase === 'ready' ? inFront.document.ribbonTab : undefined;
  const last: ChosenTab = byDocument[id] ?? { chosen: first };
  const { chosen, opened, before } = last;
  // Lays the given fields over the last ones. A field given as undefined overwrites too, which is
  // how `opened` is cleared.
  const remember = (now: ChosenTab) => setByDocument(all => ({ ...all, [id]: { ...last, ...now } }));
  const setChosen = (tab: string) => remember({ chosen: tab });
  const tabs = view?.ribbon ?? [];
  const asking = tabs.find(({ opens }) => opens)?.id;
  // The object is part of the text, so the same tab asks anew for another object: `table 1` and
  // `table 2` differ, and the tab comes to the front again even if somebody had left it. It is
  // undefined when no tab asks.
  const opening = asking && [asking, view?.newObject].join(' ');
  // Where to return when the opened tab goes. From Home, an opening tab stores Home in `before`;
  // if that tab is still chosen when it vanishes, Home comes back. If somebody has moved on to
  // another tab meanwhile, that one stays.
  const isBack = chosen === opened ? before : chosen;
  // State is set while rendering, so React renders again before anything of the old state shows.
  // Each branch must make its own condition false, or this never ends: the first stores `opening`,
  // the second clears `opened`. When an opened tab vanishes, the first branch forgets its request
  // and the next pass goes back.
  if (opening !== last.opening)
    remember({ opening, ...(asking && { chosen: asking, opened: asking, before: isBack }) });
  else if (opened && !tabs.some(tab => tab.id === opened)) remember({ chosen: isBack, opened: undefined });
  const folded = useStore(ribbonFolded);
  // Matters only while the ribbon is folded: the groups then show for as long as this is true.
  const [isOpen, setOpen] = useState(false);
  // Keeps one identity, so that the controls that read it from the context aren't rendered again
  // for it.
  const close = useCallback(() => setOpen(false), []);
  useLeavingTab(isOpen, close);
  const front = tabs.find(({ id }) => id === chosen) ?? tabs[0];
  // This has to stay below all hooks, as their number mustn't change between renders.
  if (!front) return null;
  const choose = (tab: RibbonTab) => {
    setChosen(tab.id);
    // In a folded ribbon a click shows the groups, and a second click on the same tab hides them.
    // Otherwise they show anyway, and this stays false.
    setOpen(folded && !(isOpen && tab === front));
  };
  const moveFocus = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === 'ArrowDown') enterRibbon();
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (!step) return;
    // Adding the length keeps the number from going below zero: with five tabs, a step left from
    // the first gives (0 - 1 + 5) % 5 = 4, the last.
    const next = tabs[(tabs.indexOf(front) + step + tabs.length) % tabs.length];
    setChosen(next.id);
    // All tab buttons are in the page already, and one with a `tabIndex` of -1 can be focused too,
    // so this needn't wait for the next render.
    document.getElementById(`ribbon-${next.id}`)?.focus();
  };
  // The groups are keyed by their labels joined. Another set of groups therefore starts measuring
  // from the beginning, while a change within the controls keeps what was found to fit.
  return (
    <section className="ribbon" data-region data-folded={folded} aria-label={tr('Ribbon ¦of commands')}>
      <div className="ribbon-head">
        <div className="quick-commands">
          {quick.map((command, at) => (
            <span key={command.id} className="ribbon-control" data-letters={at + 1}>
              <RibbonButton command={command} />
            </span>
          ))}
        </div>
        <div className="ribbon-tabs" role="tablist" aria-label={tr('Ribbon tabs')} onKeyDown={moveFocus}>
          {tabs.map(tab => (
            <button
              key={tab.id}
              id={`ribbon-${tab.id}`}
              type="button"
              role="tab"
              data-contextual={tab.contextual}
              data-key-tip={tabLetters(tab.id)}
              aria-selected={tab === front}
              tabIndex={tab === front ? 0 : -1}
              onClick={() => choose(tab)}
              onDoubleClick={() => {
                // The two clicks before a double click have each switched the groups; this clears
                // whatever they left.
                close();
                ribbonFolded.set(!folded);
              }}
            >
              {tab.label}
            </button>
          ))}
        </div>
      </div>
      {(!folded || isOpen) && (
        <CommandChosen value={close}>
          <RibbonGroups key={front.groups.map(({ label }) => label).join()} tab={front} />
        </CommandChosen>
      )}
    </section>
  );
}

/**
 * The width inside the padding, with its fraction, so that it can be compared with
 * `contentRect.width`: 1000.5 with 8 on both sides gives 984.5.
 */
function roomIn(element: HTMLElement): number {
  const { paddingLeft, paddingRight } = getComputedStyle(element);
  return element.getBoundingClientRect().width - parseFloat(paddingLeft) - parseFloat(paddingRight);
}

/**
 * Fits the groups by trial: the first effect takes the width, the second measures what is drawn
 * and lets `fitFurther` take more steps. Each new fit is drawn and measured again, until the same
 * object comes back and React leaves the state alone.
 */
const RibbonGroups = memo(function RibbonGroups({ tab }: { readonly tab: RibbonTab }) {
  const element = useRef<HTMLDivElement>(null);
  // A width of 0 means that nothing was measured yet; the second effect waits for a real one.
  const [fit, setFit] = useState(allOpen(0));
  useLayoutEffect(() => {
    // Less than a pixel of difference keeps the fit, so the first call of the observer doesn't
    // undo what was just found. Any other width starts over with all groups open, since a wider
    // window may need fewer steps.
    const follow = (width: number) => setFit(fit => (Math.abs(width - fit.width) < 1 ? fit : allOpen(width)));
    // At once: letters are put on what shows now, and the observer only comes after them.
    follow(roomIn(element.current!));
    const observer = new ResizeObserver(([{ contentRect }]) => follow(contentRect.width));
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, []);
  // One string, because effects compare by identity and a new array would run them at each render.
  // A label mustn't hold a line break, or it would be split into two steps.
  const steps = stepsOf(tab.groups).join('\n');
  // All is found before anything is painted.
  useLayoutEffect(() => {
    if (fit.width === 0) return;
    const { scrollWidth, clientWidth } = element.current!;
    // Widths of the observer have fractions.
    const needed = scrollWidth > clientWidth ? Math.max(scrollWidth, fit.width + 1) : fit.width;
    setFit(fitFurther(fit, needed, steps.split('\n')));
    // A command may get a longer name, such as one that turns something off.
    const observer = new ResizeObserver(() => {
      const now = element.current!.scrollWidth;
      // The observer also calls once right after it starts; the width is then still the measured
      // one, and nothing happens. Only content that grew past it starts the fitting again.
      if (now > Math.max(clientWidth, scrollWidth)) setFit(allOpen(fit.width));
    });
    for (const group of element.current!.children) observer.observe(group);
    return () => observer.disconnect();
  }, [fit, steps]);
  const letters = useMemo(() => lettersWithin(tab.groups), [tab.groups]);
  return (
    <div
      className="ribbon-groups"
      role="tabpanel"
      aria-labelledby={`ribbon-${tab.id}`}
      data-roomy={!fit.taken.includes(withoutNames)}
      ref={element}
      onKeyDown={moveInRibbon}
    >
      <ControlLetters value={letters}>
        {tab.groups.map(group =>
          fit.taken.includes(folding(group)) ? (
            <FoldedGroup key={group.label} group={group} />
          ) : (
            <Group
              key={group.label}
              group={group}
              small={fit.taken.includes(shrinking(group))}
              bare={fit.taken.includes(baring(group))}
            />
          ),
        )}
      </ControlLetters>
    </div>
  );
});

function Group({
  group,
  small = false,
  bare = false,
  onKeyDown,
}: {
  readonly group: RibbonGroup;
  readonly small?: boolean;
  /** Small buttons show their icons alone. */
  readonly bare?: boolean;
  readonly onKeyDown?: KeyboardEventHandler<HTMLElement>;
}) {
  // Without names the blocks are the same as for small buttons; `data-bare` alone tells the two
  // apart. A block's rows, and each row, need at least one control, as the first one gives the
  // key.
  const blocks = (small || bare ? smallBlocks : ribbonBlocks)(group.controls);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a row in every engine
    <div
      className="ribbon-group"
      role="group"
      aria-label={group.label}
      data-compact={small || bare}
      data-bare={bare}
      onKeyDown={onKeyDown}
    >
      <div className="ribbon-controls">
        {blocks.map(block =>
          block.kind === 'large' ? (
            <RibbonControlView key={controlKey(block.control)} control={block.control} />
          ) : (
            <div key={controlKey(block.rows[0][0])} className="ribbon-rows">
              {block.rows.map(row => (
                <div key={controlKey(row[0])} className="ribbon-row">
                  {row.map(control => (
                    <RibbonControlView key={controlKey(control)} control={control} />
                  ))}
                </div>
              ))}
            </div>
          ),
        )}
      </div>
      <div className="ribbon-label" aria-hidden="true">
        {group.label}
      </div>
    </div>
  );
}

/**
 * The group in the panel has its full form, whatever the ribbon had to save. Its own
 * `CommandChosen` takes the place of the one around it, so a chosen command closes this panel.
 */
function FoldedGroup({ group }: { readonly group: RibbonGroup }) {
  const letters = useContext(ControlLetters).get(groupKey(group.label)) ?? '';
  const button = (
    <button type="button" className="ribbon-folded" data-key-tip={letters}>
      <span>{group.label}</span>
      <Icon name="ChevronDown" />
    </button>
  );
  return (
    <PanelBelow button={button} look="ribbon-unfolded">
      {close => (
        <CommandChosen value={close}>
          <Group group={group} onKeyDown={moveByArrows} />
        </CommandChosen>
      )}
    </PanelBelow>
  );
}
