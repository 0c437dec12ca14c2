// The ribbon's controls, each drawn from a command.
import {
  Menu,
  MenuItem,
  MenuList,
  MenuPopover,
  MenuTrigger,
  Popover,
  PopoverSurface,
  PopoverTrigger,
  Tooltip,
} from '@fluentui/react-components';
import { createContext, type ReactElement, useContext, useLayoutEffect, useRef, useState } from 'react';
import { ColorPicker } from '#pages/shared/pickers/color-picker.tsx';
import { FontPicker } from '#pages/shared/pickers/font-picker.tsx';
import { SizePicker } from '#pages/shared/pickers/size-picker.tsx';
import { shownShortcut } from '#pages/shared/shortcuts.ts';
import type { Choice, Command, RibbonControl } from '#pages/workbench/commands.ts';
import { useCommands, useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { Icon } from '#pages/workbench/icon.tsx';
import { TablePicker } from './table-picker.tsx';

/** Called when somebody chose a command: the panel that holds the control closes. */
export const CommandChosen = createContext(() => {});

function useRun(): (id: string, value?: string) => void {
  const workbench = useWorkbench();
  const chosen = useContext(CommandChosen);
  return (id, value) => {
    chosen();
    workbench.runCommand(id, value);
  };
}

/** A control whose command isn't there now stands disabled, so that the ribbon keeps its shape. */
export function RibbonControlView({ control }: { readonly control: RibbonControl }) {
  const runCommand = useRun();
  const commands = useCommands();
  if (control.kind === 'break') return null;
  if (control.kind === 'menu') return <CommandMenu control={control} />;
  const command = commands.get(control.command) ?? missing(control.command);
  const run = (value: string) => runCommand(command.id, value);
  const picker = { value: command.value, disabled: !command.enabled, label: command.label, choose: run };
  switch (control.kind) {
    case 'button':
    case 'toggle':
      return <RibbonButton command={command} large={control.large} text={control.text} />;
    case 'font':
      return <FontPicker {...picker} families={control.choices} />;
    case 'size':
      return <SizePicker {...picker} />;
    case 'color':
      return <ColorPicker {...picker} {...control} icon={<Icon name={command.icon} />} />;
    case 'choice':
      return <ChoiceList control={control} command={command} choose={run} />;
    case 'tableSize':
      return <TablePicker command={command} choose={run} />;
    case 'gallery':
      if (control.button) return <FoldedGallery control={control} command={command} choose={run} />;
      return <Gallery choices={control.choices} small={control.smallTiles} command={command} choose={run} />;
  }
}

const missing = (id: string): Command => ({ id, label: id, enabled: false, run: () => {} });

/** Says what a control does and by which keys; the label of a control without text. */
export function Tip({ command, children }: { readonly command: Command; readonly children: ReactElement }) {
  const keys = shownShortcut(command.shortcut);
  return (
    <Tooltip content={keys ? `${command.label} (${keys})` : command.label} relationship="label" withArrow>
      {children}
    </Tooltip>
  );
}

export function RibbonButton({
  command,
  large = false,
  text = false,
}: {
  readonly command: Command;
  readonly large?: boolean;
  readonly text?: boolean;
}) {
  const run = useRun();
  const { id, label, icon, enabled, checked } = command;
  return (
    <Tip command={command}>
      <button
        type="button"
        className="ribbon-button"
        data-large={large}
        data-key-tip=""
        aria-pressed={checked}
        disabled={!enabled}
        onClick={() => run(id)}
      >
        <Icon name={icon} size={large ? 'large' : 'small'} />
        {(large || text || !icon) && <span>{label.replace('…', '')}</span>}
      </button>
    </Tip>
  );
}

function CommandMenu({ control }: { readonly control: Extract<RibbonControl, { kind: 'menu' }> }) {
  const run = useRun();
  const commands = useCommands();
  const listed = control.commands.flatMap(id => commands.get(id) ?? []);
  return (
    <Menu hasIcons>
      <MenuTrigger disableButtonEnhancement>
        <button
          type="button"
          className="ribbon-button"
          data-large={control.large ?? false}
          data-key-tip=""
          aria-label={control.label}
          title={control.label}
          disabled={!listed.some(({ enabled }) => enabled)}
        >
          <Icon name={control.icon} size={control.large ? 'large' : 'small'} />
          {(control.large || !control.icon) && <span>{control.label}</span>}
          <span className="chevron">
            <Icon name="ChevronDown" />
          </span>
        </button>
      </MenuTrigger>
      <MenuPopover>
        <MenuList>
          {listed.map(({ id, label, icon, shortcut, enabled, checked }) => (
            <MenuItem
              key={id}
              icon={<Icon name={checked ? 'Checkmark' : icon} />}
              disabled={!enabled}
              secondaryContent={shownShortcut(shortcut)}
              onClick={() => run(id)}
            >
              {label}
            </MenuItem>
          ))}
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

interface ChoosingProps {
  readonly command: Command;
  readonly choose: (value: string) => void;
}

function ChoiceList({
  control,
  command,
  choose,
}: ChoosingProps & { readonly control: Extract<RibbonControl, { kind: 'choice' }> }) {
  const { value } = command;
  const listed = control.choices.some(choice => choice.value === value);
  return (
    <select
      className="ribbon-select"
      style={{ width: control.width ?? 120 }}
      aria-label={command.label}
      title={command.label}
      data-key-tip=""
      disabled={!command.enabled}
      value={listed ? value : ''}
      onChange={event => choose(event.target.value)}
    >
      {!listed && <option value="">{value ?? ''}</option>}
      {control.choices.map(choice => (
        <option key={choice.value} value={choice.value}>
          {choice.label}
        </option>
      ))}
    </select>
  );
}

const mostTiles = 10;

function Tiles({
  choices,
  command,
  choose,
  captions = false,
}: ChoosingProps & { readonly choices: readonly Choice[]; readonly captions?: boolean }) {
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
    >
      {picture && <img src={picture} alt={label} draggable={false} />}
      {(captions || !picture) && <span style={style}>{label}</span>}
    </button>
  ));
}

/** As many tiles as the ribbon has room for, among them the chosen one, and all of them below. */
function Gallery({
  small = false,
  ...props
}: ChoosingProps & { readonly choices: readonly Choice[]; readonly small?: boolean | undefined }) {
  const { choices, command } = props;
  const [open, setOpen] = useState(false);
  const strip = useRef<HTMLDivElement>(null);
  const chosen = choices.findIndex(({ value }) => value === command.value);
  const most = Math.max(small ? 3 * mostTiles : mostTiles, chosen + 1);
  useLayoutEffect(() => {
    const tiles = strip.current!.children as HTMLCollectionOf<HTMLElement>;
    strip.current!.scrollTop = chosen < 0 ? 0 : tiles[chosen].offsetTop - tiles[0].offsetTop;
  }, [chosen]);
  const choose = (value: string) => {
    setOpen(false);
    props.choose(value);
  };
  return (
    <div className="gallery" data-small={small}>
      <div className="gallery-strip" role="listbox" aria-label={command.label} ref={strip}>
        <Tiles {...props} choices={choices.slice(0, most)} />
      </div>
      <Popover
        open={open}
        onOpenChange={(_, data) => setOpen(data.open)}
        positioning={{ position: 'below', align: 'end' }}
        trapFocus
      >
        <PopoverTrigger disableButtonEnhancement>
          <button type="button" className="gallery-more" aria-label={command.label} data-key-tip="">
            <Icon name="ChevronDown" />
          </button>
        </PopoverTrigger>
        <PopoverSurface className="gallery-all" data-small={small}>
          <div role="listbox" aria-label={command.label}>
            <Tiles {...props} choose={choose} />
          </div>
        </PopoverSurface>
      </Popover>
    </div>
  );
}

/** A button that opens the tiles. */
function FoldedGallery({
  control,
  command,
  choose,
}: ChoosingProps & { readonly control: Extract<RibbonControl, { kind: 'gallery' }> }) {
  const [open, setOpen] = useState(false);
  const { button, large = false, choices } = control;
  const take = (value: string) => {
    setOpen(false);
    choose(value);
  };
  return (
    <Popover
      open={open}
      onOpenChange={(_, data) => setOpen(data.open)}
      positioning={{ position: 'below', align: 'start' }}
      trapFocus
    >
      <PopoverTrigger disableButtonEnhancement>
        <button
          type="button"
          className="ribbon-button"
          data-large={large}
          data-key-tip=""
          title={command.label}
          disabled={!command.enabled}
        >
          <Icon name={command.icon} size={large ? 'large' : 'small'} />
          <span>{button}</span>
          <span className="chevron">
            <Icon name="ChevronDown" />
          </span>
        </button>
      </PopoverTrigger>
      <PopoverSurface
        className="gallery-all"
        data-small={control.smallTiles ?? false}
        data-captions={!control.smallTiles}
      >
        <div role="listbox" aria-label={command.label}>
          <Tiles choices={choices} command={command} choose={take} captions={!control.smallTiles} />
        </div>
      </PopoverSurface>
    </Popover>
  );
}
