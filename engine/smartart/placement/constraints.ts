// Works out the sizes and distances that a layout's constraints give to its places.
//
// Lengths are millimeters; font sizes and margins are points. Definitions lead from one to the other by plain factors.
import { attr, attrIfAny, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { isOfType } from '#smartart/definition/select-points.ts';
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

type Values = Map<string, number>;

interface Fitted {
  readonly w: number;
  readonly h: number;
  readonly wanted: number | undefined;
}

const isFont = (type: string) => type === 'primFontSz' || type === 'secFontSz';

/** More look-ups than a diagram that fits on a page takes. */
const maxLookUps = 5_000_000;

/**
 * What the constraints of one diagram give. A constraint may refer to places that are placed after it, so all are
 * worked out several times; until then, the values of the time before stand in.
 */
export class ConstraintValues {
  #now = new Map<PresentationNode, Values>();
  #before = new Map<PresentationNode, Values>();
  readonly #written = new Map<PresentationNode, (() => void)[]>();
  readonly #fitted = new Map<PresentationNode, Fitted>();
  readonly #equal = new Map<PresentationNode, readonly XmlNode[]>();
  readonly #needed = new Map<PresentationNode, number>();
  readonly #tied = new Map<PresentationNode, number>();
  #lookUps = 0;
  /** No text is larger than this, in points. */
  readonly largestFont: number;

  constructor(largestFont: number) {
    this.largestFont = largestFont;
  }

  /** Forgets all values but keeps them for references that lead ahead. */
  startAgain(): void {
    this.#before = this.#now;
    this.#now = new Map();
    this.#written.clear();
    this.#tieHeights();
  }

  /** Heights that follow from the text of shapes, of which a layout may make some equal: those are as high as the highest. */
  #tieHeights(): void {
    this.#tied.clear();
    for (const [node, constraints] of this.#equal) {
      for (const constraint of constraints) {
        const targets = this.#targets(node, constraint, 'for').filter(each => this.#needed.has(each));
        const highest = Math.max(...targets.map(each => this.#needed.get(each)!));
        for (const each of targets) this.#tied.set(each, highest);
      }
    }
    this.#equal.clear();
    this.#needed.clear();
  }

  /** The height of a shape whose text needs so much: that of the highest of those tied to it. */
  heightFor(node: PresentationNode, needed: number): number {
    this.#needed.set(node, needed);
    return Math.max(needed, this.#tied.get(node) ?? 0);
  }

  get(node: PresentationNode, type: string): number | undefined {
    const value = this.#now.get(node)?.get(type);
    if (value !== undefined || !isFont(type)) return value;
    return this.#before.get(node)?.get(type);
  }

  set(node: PresentationNode, type: string, value: number): void {
    let values = this.#now.get(node);
    if (values === undefined) this.#now.set(node, (values = new Map()));
    values.set(type, isFont(type) ? Math.min(value, this.largestFont) : this.#fittedSize(node, type, value));
  }

  /** Remembers a size that was made smaller to fit, so that all who refer to it follow the next time. */
  fit(node: PresentationNode, size: { readonly w: number; readonly h: number }): void {
    this.#fitted.set(node, { ...size, wanted: this.wantedWidth(node) });
  }

  /** The width that the constraints gave before it was made to fit. */
  wantedWidth(node: PresentationNode): number | undefined {
    return this.#fitted.get(node)?.wanted ?? this.get(node, 'w');
  }

  #fittedSize(node: PresentationNode, type: string, value: number): number {
    const fitted = type === 'w' || type === 'h' ? this.#fitted.get(node)?.[type] : undefined;
    return fitted === undefined ? value : Math.min(value, fitted);
  }

  /** Where the node was placed, for those who refer to it. */
  place(node: PresentationNode, box: Box): void {
    this.set(node, 'w', box.w);
    this.set(node, 'h', box.h);
  }

  /**
   * Applies a node's constraints anew. `whole` is the size of the node, and `own` what it has for them: a line of
   * shapes that doesn't fit asks with a smaller one.
   */
  apply(
    node: PresentationNode,
    own: { readonly w: number; readonly h: number },
    whole: { readonly w: number; readonly h: number } = own,
  ): void {
    for (const undo of this.#written.get(node)?.toReversed() ?? []) undo();
    const undo: (() => void)[] = [];
    this.#written.set(node, undo);
    const crossed = { w: (whole.w * own.h) / (whole.h || 1), h: (whole.h * own.w) / (whole.w || 1) };
    const ties = node.constraints.filter(tiesHeights);
    if (ties.length > 0) this.#equal.set(node, ties);
    const write = (target: PresentationNode, type: string, value: number) => {
      const known = this.#now.get(target)?.get(type);
      undo.push(() => {
        if (known === undefined) this.#now.get(target)?.delete(type);
        else this.set(target, type, known);
      });
      this.set(target, type, value);
    };
    /** Places whose width and height are tied to each other: a limit of one side counts for both. */
    const inProportion = new Set<PresentationNode>();
    for (const constraint of node.constraints) {
      const type = attr(constraint, 'type');
      if (isDeclaration(constraint, type) || followsFontInstead(constraint, node.constraints)) continue;
      // A height deep inside that follows the width shrinks with the heights there.
      const isCrossing = attr(constraint, 'for') === 'des' && type !== attr(constraint, 'refType');
      const value = this.#valueOf(constraint, node, isCrossing ? crossed : own);
      if (value === undefined) continue;
      for (const target of this.#targets(node, constraint, 'for')) {
        const known = this.#now.get(target)?.get(type);
        const next = chosen(attr(constraint, 'op'), known, value);
        write(target, type, next);
        if (tiesSides(constraint)) inProportion.add(target);
        else if (known !== undefined && next < known && inProportion.has(target)) {
          const other = otherSide[type];
          const size = other && this.#now.get(target)?.get(other);
          if (other && size) write(target, other, (size * next) / known);
        }
      }
    }
  }

  #valueOf(
    constraint: XmlNode,
    node: PresentationNode,
    own: { readonly w: number; readonly h: number },
    depth = 0,
  ): number | undefined {
    const reference = attrIfAny(constraint, 'refType');
    if (reference === undefined || reference === 'none') {
      const value = attrIfAny(constraint, 'val');
      if (value === 'INF') return Number.POSITIVE_INFINITY;
      // Equal sizes without a value only tie shapes to each other.
      if (value === undefined && attr(constraint, 'op') === 'equ') return undefined;
      return numberAttr(constraint, 'val', 0);
    }
    const factor = numberAttr(constraint, 'fact', 1);
    const targets = this.#targets(node, constraint, 'refFor');
    if (targets.length === 0 && depth < 8) {
      // Of a place that the diagram doesn't have, the constraint on it tells.
      const named = attr(constraint, 'refForName');
      const declared = node.constraints.find(
        each => named !== '' && attr(each, 'forName') === named && attr(each, 'type') === reference,
      );
      const value = declared && this.#valueOf(declared, node, own, depth + 1);
      return value === undefined ? undefined : value * factor;
    }
    for (const target of targets) {
      const isOwn = target === node;
      const value = isOwn && (reference === 'w' || reference === 'h') ? own[reference] : undefined;
      const known = value ?? this.#known(target, reference);
      if (known !== undefined) return known * factor;
    }
    return undefined;
  }

  #known(node: PresentationNode, type: string): number | undefined {
    const stated = (each: string) => this.#now.get(node)?.get(each) ?? this.#before.get(node)?.get(each);
    return stated(type) ?? (isFont(type) ? this.largestFont : edgeFrom(stated, type));
  }

  #targets(node: PresentationNode, constraint: XmlNode, relation: 'for' | 'refFor'): PresentationNode[] {
    const whom = attr(constraint, relation, 'self');
    if (whom === 'self') return [node];
    const name = attr(constraint, `${relation}Name`);
    const type = attr(constraint, relation === 'for' ? 'ptType' : 'refPtType', 'all');
    const found: PresentationNode[] = [];
    for (const each of whom === 'ch' ? node.children : withDescendants(node)) {
      if (++this.#lookUps > maxLookUps) throw new RangeError('The diagram has too many constraints');
      if (each !== node && (name === '' || each.name === name) && isOfType(each.point, type))
        found.push(each);
    }
    return found;
  }
}

/** An edge or a middle that follows from two others of the same direction. */
function edgeFrom(stated: (type: string) => number | undefined, type: string): number | undefined {
  const axis = [
    ['l', 'r', 'w', 'ctrX'],
    ['t', 'b', 'h', 'ctrY'],
  ].find(([start, end, , center]) => type === start || type === end || type === center);
  if (!axis) return undefined;
  const [start, end, size, center] = axis.map(each => {
    const value = stated(each);
    return value === undefined ? undefined : value + (stated(`${each}Off`) ?? 0);
  });
  const known = { start, end, size, center };
  if (Object.values(known).filter(each => each !== undefined).length < 2) return undefined;
  const solved = solve(known, 0);
  if (type === axis[0]) return solved.start;
  return solved.start + (type === axis[1] ? solved.size : solved.size / 2);
}

/**
 * A limit by the height of a shape whose font gives the value already: the height follows that font, too, so the limit only
 * says the same less exactly.
 */
function followsFontInstead(limit: XmlNode, all: readonly XmlNode[]): boolean {
  const isLimit = ['lte', 'gte'].includes(attr(limit, 'op')) && ['w', 'h'].includes(attr(limit, 'refType'));
  const isSame = (each: XmlNode, name: string) => attr(each, name) === attr(limit, name);
  return (
    isLimit &&
    attr(limit, 'refForName') !== '' &&
    all.some(
      each =>
        attr(each, 'refType') === 'primFontSz' &&
        ['type', 'for', 'forName', 'refForName'].every(name => isSame(each, name)),
    )
  );
}

/** Equal heights without a value. */
const tiesHeights = (constraint: XmlNode): boolean =>
  attr(constraint, 'type') === 'h' &&
  attr(constraint, 'op') === 'equ' &&
  attr(constraint, 'refType') === '' &&
  attr(constraint, 'val') === '';

const otherSide: Readonly<Record<string, string>> = { w: 'h', h: 'w' };

/** Has a place be as high as it is wide, or by some factor. */
const tiesSides = (constraint: XmlNode): boolean =>
  attr(constraint, 'op') === 'equ' &&
  attr(constraint, 'refType') === otherSide[attr(constraint, 'type')] &&
  attr(constraint, 'forName') !== '' &&
  attr(constraint, 'forName') === attr(constraint, 'refForName');

/** Some types are only named where their values come from elsewhere: from above, or from the shapes' distance. */
function isDeclaration(constraint: XmlNode, type: string): boolean {
  const isEmpty = attr(constraint, 'refType') === '' && attr(constraint, 'val') === '';
  return isEmpty && (type.startsWith('user') || type === 'connDist');
}

function chosen(operator: string, known: number | undefined, value: number): number {
  if (known === undefined) return value;
  if (operator === 'lte') return Math.min(known, value);
  return operator === 'gte' ? Math.max(known, value) : value;
}

/** The box that a node's values give inside a room of that size; what they leave open follows the room. */
export function boxFrom(value: (type: string) => number | undefined, room: { w: number; h: number }): Box {
  const moved = (type: string, open: number) => {
    const [known, offset] = [value(type), value(`${type}Off`)];
    return offset === undefined ? known : (known ?? open) + offset;
  };
  const across = solve(
    {
      start: moved('l', 0),
      end: moved('r', room.w),
      size: moved('w', room.w),
      center: moved('ctrX', room.w / 2),
    },
    room.w,
  );
  const down = solve(
    {
      start: moved('t', 0),
      end: moved('b', room.h),
      size: moved('h', room.h),
      center: moved('ctrY', room.h / 2),
    },
    room.h,
  );
  return { x: across.start, y: down.start, w: across.size, h: down.size };
}

interface Known {
  readonly start: number | undefined;
  readonly end: number | undefined;
  readonly size: number | undefined;
  readonly center: number | undefined;
}

function solve({ start, end, size, center }: Known, room: number): { start: number; size: number } {
  if (size !== undefined && Number.isFinite(size)) {
    if (start !== undefined) return { start, size };
    if (end !== undefined) return { start: end - size, size };
    return { start: center === undefined ? 0 : center - size / 2, size };
  }
  if (start !== undefined && end !== undefined) return { start, size: end - start };
  if (start !== undefined && center !== undefined) return { start, size: 2 * (center - start) };
  if (end !== undefined && center !== undefined) return { start: 2 * center - end, size: 2 * (end - center) };
  return { start: start ?? 0, size: room - (start ?? 0) };
}
