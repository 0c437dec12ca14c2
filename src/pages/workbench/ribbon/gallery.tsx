// Choices as tiles: in the ribbon itself, or in a panel that a button opens.
import { type MouseEvent, useLayoutEffect, useRef } from 'react';
import type { Command } from '#pages/shared/commands/command.ts';
import type { Choice, RibbonControl } from '#pages/shared/commands/ribbon.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { PanelBelow } from '#pages/shared/popups/panel-below.tsx';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { useCommands } from '#pages/workbench/frame/use-workbench.ts';
import { OpeningButton } from './opening-button.tsx';
import { useRun } from './use-run.ts';

interface GalleryProps {
  readonly control: Extract<RibbonControl, { kind: 'gallery' }>;
  readonly command: Command;
  readonly choose: (value: string) => void;
}

/** A row of tiles shows this many at most, or further ones up to the chosen tile. */
const mostTiles = 10;

/** As many tiles as the ribbon has room for, among them the chosen one, and all of them below. */
export function Gallery({ control, command, choose }: GalleryProps) {
  const { choices, smallTiles: small = false, tileMenu } = control;
  const strip = useRef<HTMLDivElement>(null);
  const chosen = choices.findIndex(({ value }) => value === command.value);
  const most = Math.max(small ? 3 * mostTiles : mostTiles, chosen + 1);
  useLayoutEffect(() => {
    const tiles = strip.current!.children as HTMLCollectionOf<HTMLElement>;
    strip.current!.scrollTop = chosen < 0 ? 0 : tiles[chosen].offsetTop - tiles[0].offsetTop;
  }, [chosen]);
  const more = (
    <button type="button" className="gallery-more" aria-label={command.label} data-key-tip="">
      <Icon name="ChevronDown" />
    </button>
  );
  return (
    <div className="gallery" data-small={small}>
      <div className="gallery-strip" role="listbox" aria-label={command.label} ref={strip}>
        <Tiles choices={choices.slice(0, most)} tileMenu={tileMenu} command={command} choose={choose} />
      </div>
      <PanelBelow button={more} align="end" look="gallery-panel">
        {close => <AllTiles {...{ control, command, choose, close }} />}
      </PanelBelow>
    </div>
  );
}

/** A button that opens the tiles. */
export function FoldedGallery({ control, command, choose }: GalleryProps) {
  const { button, large, smallTiles } = control;
  const { label, icon, enabled } = command;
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
  const { choices, smallTiles = false, tileMenu } = control;
  const take = (value: string) => {
    close();
    choose(value);
  };
  return (
    <div
      className="gallery-all"
      role="listbox"
      aria-label={command.label}
      data-small={smallTiles}
      data-captions={captions}
    >
      <Tiles {...{ choices, tileMenu, command, captions }} choose={take} />
    </div>
  );
}

interface TilesProps extends Pick<GalleryProps, 'command' | 'choose'> {
  readonly choices: readonly Choice[];
  readonly tileMenu: readonly string[] | undefined;
}

function Tiles({
  choices,
  command,
  choose,
  captions = false,
  tileMenu,
}: TilesProps & { readonly captions?: boolean }) {
  const run = useRun();
  const commands = useCommands();
  const openMenu = (event: MouseEvent<HTMLElement>, value: string) => {
    if (!tileMenu) return;
    event.preventDefault();
    const host = event.currentTarget.closest<HTMLElement>('.gallery, [role=listbox]')!;
    openPopupMenu(host, { x: event.clientX, y: event.clientY }, tileMenu, commands, id => run(id, value));
  };
  return choices.map(({ value, label, picture, style }) => (
    <button
      key={value}
      type="button"
      role="option"
      className="gallery-tile"
      aria-selected={value === command.value}
      disabled={!command.enabled}
      title={label}
      onClick={() => choose(value)}
      onContextMenu={event => openMenu(event, value)}
    >
      {picture && <img src={picture} alt={label} draggable={false} />}
      {(captions || !picture) && <span style={style}>{label}</span>}
    </button>
  ));
}
