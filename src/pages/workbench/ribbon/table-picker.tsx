// A button that opens squares: as many as are under the pointer become the table's columns and rows.
import { Popover, PopoverSurface, PopoverTrigger } from '@fluentui/react-components';
import { useState } from 'react';
import type { Command } from '#pages/workbench/commands.ts';
import { Icon } from '#pages/workbench/icon.tsx';
import { tr } from '#types/tr.ts';

const columns = 10;
const rows = 8;
const squares = Array.from({ length: rows * columns }, (_, at) => ({
  column: (at % columns) + 1,
  row: Math.floor(at / columns) + 1,
}));

const steps: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Runs the command with columns and rows, such as `3x2`. */
export function TablePicker({
  command,
  choose,
}: {
  readonly command: Command;
  readonly choose: (size: string) => void;
}) {
  const [open, setOpen] = useState(false);
  const [size, setSize] = useState({ column: 0, row: 0 });
  /** A tap comes without a pointer that was over the square before. */
  const take = (target: EventTarget) => {
    const chosen = (target as HTMLElement).dataset.size ?? `${size.column}x${size.row}`;
    if (chosen.startsWith('0')) return;
    setOpen(false);
    choose(chosen);
  };
  const label =
    size.column > 0 ? tr('{columns} × {rows} Table', { columns: size.column, rows: size.row }) : '';
  return (
    <Popover
      open={open}
      onOpenChange={(_, data) => {
        setSize({ column: 0, row: 0 });
        setOpen(data.open);
      }}
      positioning={{ position: 'below', align: 'start' }}
      trapFocus
    >
      <PopoverTrigger disableButtonEnhancement>
        <button
          type="button"
          className="ribbon-button"
          data-large
          data-key-tip=""
          title={command.label}
          disabled={!command.enabled}
        >
          <Icon name={command.icon} size="large" />
          <span>{command.label}</span>
          <span className="chevron">
            <Icon name="ChevronDown" />
          </span>
        </button>
      </PopoverTrigger>
      <PopoverSurface className="table-picker">
        <div className="table-picker-size">{label || tr('Insert Table')}</div>
        <button
          type="button"
          className="table-picker-grid"
          aria-label={label || tr('Insert Table')}
          onKeyDown={event => {
            const [x, y] = steps[event.key] ?? [0, 0];
            if (x === 0 && y === 0) return;
            event.preventDefault();
            const within = (value: number, most: number) => Math.min(Math.max(value, 1), most);
            setSize({ column: within(size.column + x, columns), row: within(size.row + y, rows) });
          }}
          onClick={event => take(event.target)}
        >
          {squares.map(square => (
            <span
              key={`${square.column}x${square.row}`}
              data-size={`${square.column}x${square.row}`}
              data-chosen={square.column <= size.column && square.row <= size.row}
              onPointerEnter={() => setSize(square)}
            />
          ))}
        </button>
      </PopoverSurface>
    </Popover>
  );
}
