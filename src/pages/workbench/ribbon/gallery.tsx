// Choices as tiles: in the ribbon itself, or in a panel that a button opens.
import { Button } from '@fluentui/react-components';
import { Fragment, type MouseEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Command } from '#pages/shared/commands/command.ts';
import type { Choice, RibbonControl } from '#pages/shared/commands/ribbon.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { moveAmongTiles } from '#pages/shared/pickers/tile-keys.ts';
import { PanelBelow } from '#pages/shared/popups/panel-below.tsx';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { useLaterCommands } from '#pages/workbench/frame/use-workbench.ts';
import { OpeningButton } from './opening-button.tsx';
import { useRun } from './use-run.ts';

interface GalleryProps {
  readonly control: Extract<RibbonControl, { kind: 'gallery' }>;
  readonly command: Command;
  readonly choose: (value: string) => void;
}

/** A row of tiles shows this many at most. */
const mostTiles = 10;

/**
 * Counts the whole tiles that fit side by side. The pitch is the distance between the starts of
 * two tiles, so it includes the gap. With a width of 330, an inset of 4 and a pitch of 60, it is
 * floor(326 / 60) = 5. If no pitch can be measured, or not even one tile fits, the answer is 1.
 */
function tilesInRow(row: HTMLElement): number {
  const [first, second] = row.children as HTMLCollectionOf<HTMLElement>;
  const pitch = first && second ? second.offsetLeft - first.offsetLeft : 0;
  return first && pitch > 0
    ? Math.max(1, Math.floor((row.clientWidth - first.offsetLeft + row.offsetLeft) / pitch))
    : 1;
}

/** As many tiles as the ribbon has room for, among them the chosen one, and all of them below. */
export function Gallery({ control, command, choose }: GalleryProps) {
  const { choices, smallTiles: small = false, captions = false, tileMenu } = control;
  const strip = useRef<HTMLDivElement>(null);
  const chosen = choices.findIndex(({ value }) => value === command.value);
  // Begins with the most, and the layout effect corrects it before anything is painted. With the
  // chosen tile at index 12 and room for 5, the row starts at 12 - 5 + 1 = 8 and shows 8 to 12. If
  // none is chosen, the index is -1 and the row starts at 0.
  const [inRow, setInRow] = useState(mostTiles);
  // The row ends with the chosen tile where it has no room from the beginning on.
  const start = small ? 0 : Math.max(0, chosen - inRow + 1);
  // Small tiles start from the first, so the chosen one must be among those drawn for the strip to
  // scroll to it: at index 41, 42 tiles are drawn instead of 30.
  const most = small ? Math.max(3 * mostTiles, chosen + 1) : mostTiles;
  // The ribbon gives it another width without drawing it anew.
  useEffect(() => {
    // The number of small tiles doesn't depend on the width, so there is nothing to watch.
    if (small) return;
    const resized = new ResizeObserver(() => setInRow(tilesInRow(strip.current!)));
    resized.observe(strip.current!);
    return () => resized.disconnect();
  }, [small]);
  // Without a dependency list this runs after each draw, as choices, captions or the chosen tile
  // may have changed. It doesn't go round forever: React drops a state that is equal to the last
  // one.
  useLayoutEffect(() => {
    const row = strip.current!;
    const [first] = row.children as HTMLCollectionOf<HTMLElement>;
    // A single tile gives no pitch, and the count would fall to 1 for no reason.
    if (!small && row.children.length > 1) setInRow(tilesInRow(row));
    // The index among all choices is also that of the child, because small tiles aren't cut off at
    // the start. With -1 there is no such child, and the strip goes back to its top.
    const tile = small ? (row.children[chosen] as HTMLElement | undefined) : undefined;
    row.scrollTop = tile && first ? tile.offsetTop - first.offsetTop : 0;
  });
  const more = (
    <button type="button" className="gallery-more" aria-label={command.label} data-key-tip="">
      <Icon name="ChevronDown" />
    </button>
  );
  return (
    <div className="gallery" data-small={small}>
      <div
        className="gallery-strip"
        role="listbox"
        aria-label={command.label}
        data-captions={captions}
        ref={strip}
      >
        <Tiles
          choices={choices.slice(start, start + most)}
          tileMenu={tileMenu}
          command={command}
          choose={choose}
          captions={captions}
        />
      </div>
      <PanelBelow button={more} align="end" look="gallery-panel">
        {close => <AllTiles {...{ control, command, choose, close, captions }} />}
      </PanelBelow>
    </div>
  );
}

/** A button that opens the tiles. */
export function FoldedGallery({ control, command, choose }: GalleryProps) {
  const { button, large, smallTiles } = control;
  const { label, icon, enabled } = command;
  // The command's label names the button for tips and screen readers, while `button` is the text
  // that is written on it.
  const opener = <OpeningButton name={label} label={button} icon={icon} large={large} disabled={!enabled} />;
  return (
    <PanelBelow button={opener} look="gallery-panel">
      {close => <AllTiles {...{ control, command, choose, close }} captions={!smallTiles} />}
    </PanelBelow>
  );
}

/** A choice closes the panel that they stand in. */
function AllTiles({
  control,
  command,
  choose,
  close,
  captions = false,
}: GalleryProps & { readonly close: () => void; readonly captions?: boolean }) {
  const { choices, smallTiles = false, tileMenu, more = [] } = control;
  const run = useRun();
  // Asked at each draw, for the labels and states of the extra commands below the tiles. An id
  // without a command gives a disabled button.
  const commands = useLaterCommands()();
  // The panel is told to close before the command runs. The extra commands below keep the same
  // order.
  const take = (value: string) => {
    close();
    choose(value);
  };
  // One listbox around all groups, so that the arrow keys are handled in one place for the tiles
  // of each. Choices without a group get no heading.
  const tiles = (
    <div
      className="gallery-all"
      role="listbox"
      aria-label={command.label}
      data-small={smallTiles}
      data-captions={captions}
      onKeyDown={moveAmongTiles}
    >
      {groupsOf(choices).map(({ name, own }) => (
        <Fragment key={name ?? ''}>
          {name && <h3>{name}</h3>}
          <Tiles {...{ choices: own, tileMenu, command, captions }} choose={take} />
        </Fragment>
      ))}
    </div>
  );
  return (
    <>
      {tiles}
      {more.map(id => (
        <Button
          key={id}
          className="gallery-command"
          appearance="subtle"
          size="small"
          disabled={!commands.get(id)?.enabled}
          onClick={() => {
            close();
            run(id);
          }}
        >
          {commands.get(id)?.label}
        </Button>
      ))}
    </>
  );
}

/** In the order of their first choices. */
const groupsOf = (choices: readonly Choice[]) =>
  [...Map.groupBy(choices, ({ group }) => group)].map(([name, own]) => ({ name, own }));

/**
 * `choices` is the part to be drawn, a stretch of the row or one group, and not the whole list of
 * the control. `tileMenu` has to be passed even when it is undefined, so that no caller forgets
 * it.
 */
interface TilesProps extends Pick<GalleryProps, 'command' | 'choose'> {
  readonly choices: readonly Choice[];
  readonly tileMenu: readonly string[] | undefined;
}

/**
 * Returns the buttons without an element around them. `Gallery` relies on this: it measures the
 * strip's children as tiles and finds the chosen one by its index.
 */
function Tiles({
  choices,
  command,
  choose,
  captions = false,
  tileMenu,
}: TilesProps & { readonly captions?: boolean }) {
  const run = useRun();
  const commands = useLaterCommands();
  const openMenu = (event: MouseEvent<HTMLElement>, value: string) => {
    // Without commands for a tile, the browser's own menu is left to open.
    if (!tileMenu) return;
    event.preventDefault();
    // Both callers put the tiles in an element with the listbox role, so there is a match.
    const host = event.currentTarget.closest<HTMLElement>('.gallery, [role=listbox]')!;
    // The commands are looked up when the menu opens. The one picked gets the value of the tile
    // that was clicked, which needn't be the chosen one.
    openPopupMenu(host, { x: event.clientX, y: event.clientY }, tileMenu, commands(), id => run(id, value));
  };
  return choices.map(({ value, label, picture, style }) => {
    // A tile without a picture would be empty, so it shows its label even where captions are off.
    const hasCaption = captions || !picture;
    return (
      <button
        key={value}
        type="button"
        role="option"
        className="gallery-tile"
        aria-selected={value === command.value}
        disabled={!command.enabled}
        // Of a tile that says its name itself, a tip would be read as well.
        title={hasCaption ? undefined : label}
        onClick={() => choose(value)}
        onContextMenu={event => openMenu(event, value)}
      >
        {picture && <img src={picture} alt="" draggable={false} />}
        {hasCaption && <span style={style}>{label}</span>}
      </button>
    );
  });
}
