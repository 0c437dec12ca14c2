// One row or column of an array, seen as a list without copying it.
import type { Arr, Scalar } from '#xlsx/formula/values/arr.ts';

export class Vector {
  /** The cells of the array, by whose identity indexes are kept. */
  readonly data: readonly Scalar[];
  readonly offset: number;
  readonly stride: number;
  readonly length: number;

  constructor(data: readonly Scalar[], offset: number, stride: number, length: number) {
    this.data = data;
    this.offset = offset;
    this.stride = stride;
    this.length = length;
  }

  at(index: number): Scalar {
    return this.data[this.offset + index * this.stride];
  }
}

export function rowOf({ data, cols }: Arr, row: number): Vector {
  return new Vector(data, row * cols, 1, cols);
}

export function columnOf({ data, cols, rows }: Arr, column: number): Vector {
  return new Vector(data, column, cols, rows);
}

/** The only row or column of an array; nothing for one that has several of both. */
export function vectorOf(source: Arr): Vector | undefined {
  if (source.cols === 1) return columnOf(source, 0);
  return source.rows === 1 ? rowOf(source, 0) : undefined;
}
