// A button that opens squares: as many as are under the pointer become the table's columns and rows.
import { useState } from 'react';
import type { Command } from '#pages/shared/commands/command.ts';
import { PanelBelow } from '#pages/shared/popups/panel-below.tsx';
import { tr } from '#types/tr.ts';
import { OpeningButton } from './opening-button.tsx';

const columns = 10;
const rows = 8;
/**
 * Row by row, with both numbers counted from 1: the square at 13 has column 13 % 10 + 1 = 4 and
 * row 1 + 1 = 2.
 */
const squares = Array.from({ length: rows * columns }, (_, at) => ({
  column: (at % columns) + 1,
  row: Math.floor(at / columns) + 1,
}));

/**
 * How far each key moves the size, columns first and rows second.
 */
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
  const { label, icon, enabled } = command;
  const button = <OpeningButton name={label} label={label} icon={icon} large disabled={!enabled} />;
  return (
    <PanelBelow button={button} look="table-picker">
      {close => (
        <Squares
          take={size => {
            // The panel closes before the command runs, so that the command starts without it.
            close();
            choose(size);
          }}
        />
      )}
    </PanelBelow>
  );
}

function Squares({ take }: { readonly take: (size: string) => void }) {
  // Zero means that no square was reached yet.
  const [size, setSize] = useState({ column: 0, row: 0 });
  const label =
    size.column > 0
      ? tr('{columns} × {rows} Table', { columns: size.column, rows: size.row })
      : tr('Insert Table');
  /** A tap comes without a pointer that was over the square before. */
  const choose = (target: EventTarget) => {
    // A click on a square has that square as its target. One made with Enter or Space has the
    // button itself, which has no `data-size`, so the size reached by the arrows counts.
    const chosen = (target as HTMLElement).dataset.size ?? `${size.column}x${size.row}`;
    // Only `0x0`, where nothing was reached yet, begins with 0; the smallest square is `1x1` and
    // the widest begins with 10.
    if (!chosen.startsWith('0')) take(chosen);
  };
  return (
    <>
      <div className="table-picker-size">{label}</div>
      <button
        type="button"
        className="table-picker-grid"
        aria-label={label}
        onKeyDown={event => {
          const [x, y] = steps[event.key] ?? [0, 0];
          // Other keys keep what the browser does with them, such as Enter for the click.
          if (x === 0 && y === 0) return;
          event.preventDefault();
          const within = (value: number, most: number) => Math.min(Math.max(value, 1), most);
          // Both numbers are held from 1 to their most, so the first arrow always leads to `1x1`,
          // whichever it is: right gives column 1, and row 0 is lifted to 1. At column 10, another
          // step right changes nothing.
          setSize({ column: within(size.column + x, columns), row: within(size.row + y, rows) });
        }}
        onClick={event => choose(event.target)}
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
    </>
  );
}
