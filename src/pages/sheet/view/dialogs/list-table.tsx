// What a dialog lists with its details, such as names and scenarios.

interface ListTableProps {
  readonly heads: readonly string[];
  readonly rows: readonly ListedRow[];
  /** The key of the row that buttons of the dialog mean. */
  readonly chosen: string | undefined;
  readonly choose: (key: string) => void;
}

interface ListedRow {
  readonly key: string;
  /** Its name, and what stands below the other heads. */
  readonly cells: readonly [name: string, ...(string | undefined)[]];
  /** For a double click. */
  readonly open: () => void;
}

export const ListTable = ({ heads, rows, chosen, choose }: ListTableProps) => (
  <table>
    <thead>
      <tr>
        {heads.map(head => (
          <th key={head}>{head}</th>
        ))}
      </tr>
    </thead>
    <tbody>
      {rows.map(({ key, cells: [name, ...details], open }) => (
        <tr key={key} aria-selected={key === chosen} onClick={() => choose(key)} onDoubleClick={open}>
          <td>
            <button type="button" onFocus={() => choose(key)}>
              {name}
            </button>
          </td>
          {details.map((detail, at) => (
            <td key={heads[at + 1]}>{detail}</td>
          ))}
        </tr>
      ))}
    </tbody>
  </table>
);
