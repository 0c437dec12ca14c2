// The forms that an agent may put into a chat: a tree of components, checked before anybody sees it.

export type UiAction =
  /** Sends what was entered. */
  | { readonly type: 'submit' }
  /** Sends this text as the person's message. */
  | { readonly type: 'send'; readonly text: string };

/**
 * `type` tells the members apart. The compiler doesn't tie this union to `catalog`, which is keyed
 * by plain strings, so a new component needs an entry in both, and in `withChildren` or `isInput`
 * where it has children or takes an answer.
 */
export type UiComponent =
  | {
      readonly type: 'Stack';
      readonly direction?: 'row' | 'column';
      readonly children: readonly UiComponent[];
    }
  | { readonly type: 'Form'; readonly submitLabel?: string; readonly children: readonly UiComponent[] }
  | { readonly type: 'Heading' | 'Text'; readonly text: string }
  /** A picture file of the project. */
  | { readonly type: 'Image'; readonly path: string; readonly alt?: string }
  | {
      readonly type: 'TextInput';
      readonly label: string;
      readonly value?: string;
      readonly placeholder?: string;
      readonly multiline?: boolean;
    }
  | { readonly type: 'NumberInput'; readonly label: string; readonly value?: number }
  | {
      readonly type: 'Choice';
      readonly label: string;
      readonly options: readonly string[];
      readonly value?: string;
    }
  | { readonly type: 'Checkbox'; readonly label: string; readonly value?: boolean }
  | { readonly type: 'Button'; readonly label: string; readonly action: UiAction };

export interface UiBlock {
  readonly title?: string;
  readonly root: UiComponent;
}

export type InputComponent = Extract<UiComponent, { readonly label: string; readonly value?: unknown }>;

type Check = (value: unknown) => boolean;

/**
 * An empty text passes; the limit counts 16-bit units.
 */
const isText: Check = value => typeof value === 'string' && value.length <= 4000;
/**
 * `isText` has to come first: it makes sure that there is a string to trim.
 */
const isLabel: Check = value => isText(value) && (value as string).trim() !== '';
const isOptions: Check = value =>
  Array.isArray(value) && value.length > 0 && value.length <= 50 && value.every(isLabel);
/**
 * Null and undefined become an empty object, because taking fields out of them would throw.
 */
const isAction: Check = value => {
  const { type, text } = (value ?? {}) as { readonly type?: unknown; readonly text?: unknown };
  return type === 'submit' || (type === 'send' && isLabel(text));
};
const isOneOf =
  (...words: readonly string[]): Check =>
  value =>
    words.includes(value as string);

/**
 * `must` ends the sentence “… must be …” in problems and also describes the field to the model, so
 * it has to read well in both.
 */
interface Fields {
  readonly [field: string]: { readonly check: Check; readonly must: string; readonly optional?: true };
}

const text = { check: isText, must: 'a text' };
const label = { check: isLabel, must: 'a text that isn’t empty' };
const flag = { check: (value: unknown) => typeof value === 'boolean', must: 'true or false' };
/**
 * `Number.isFinite` converts nothing: "5" fails, as do NaN and the infinities.
 */
const number = { check: (value: unknown) => Number.isFinite(value), must: 'a number' };
/**
 * Makes a copy, so the shared `text` and `label` stay required where they are used bare.
 */
const maybe = <Field extends object>(field: Field) => ({ ...field, optional: true as const });

/** By the `type` of components; those with children have them beside these. */
const catalog: Readonly<Record<string, Fields>> = {
  Stack: { direction: maybe({ check: isOneOf('row', 'column'), must: '"row" or "column"' }) },
  Form: { submitLabel: maybe(label) },
  Heading: { text: label },
  Text: { text },
  Image: { path: { check: isLabel, must: 'the path of a picture in the project' }, alt: maybe(text) },
  TextInput: { label, value: maybe(text), placeholder: maybe(text), multiline: maybe(flag) },
  NumberInput: { label, value: maybe(number) },
  Choice: { label, options: { check: isOptions, must: 'a list of texts' }, value: maybe(text) },
  Checkbox: { label, value: maybe(flag) },
  Button: { label, action: { check: isAction, must: '{"type":"submit"} or {"type":"send","text":"…"}' } },
};
const withChildren = new Set(['Stack', 'Form']);
const mostComponents = 100;

/** The components in a line each, for the model. */
export const describedComponents = (): string =>
  Object.entries(catalog)
    .map(([type, fields]) => {
      // An optional field gets a question mark, as in “value?: a number”.
      const own = Object.entries(fields).map(
        ([name, { optional, must }]) => `${name}${optional ? '?' : ''}: ${must}`,
      );
      // `children` isn't in the catalog, so it is added here for the types that have it.
      return `${type} {${[...own, ...(withChildren.has(type) ? ['children: components'] : [])].join(', ')}}`;
    })
    .join('\n');

/** The block, or what is wrong with it. */
export function parseUiSpec(
  input: unknown,
): { readonly block: UiBlock } | { readonly problems: readonly string[] } {
  // Problems are gathered instead of ending at the first, so one answer names as many as were
  // found.
  const problems: string[] = [];
  const { title, root } = (input ?? {}) as { readonly title?: unknown; readonly root?: unknown };
  if (title !== undefined && !isText(title)) problems.push('title must be a text');
  // Shared by all the nested calls of `check`, so it counts the whole tree and not one level.
  let count = 0;
  const check = (component: unknown, path: string): void => {
    count++;
    // `children` is split off because `fieldProblems` would report it as an unknown field. A null
    // component becomes an empty object and fails by its type.
    const { type, children, ...given } = (component ?? {}) as Readonly<Record<string, unknown>>;
    // Only own keys count, so a type such as “toString” isn't found on the prototype.
    // `fieldProblems` relies on this when it looks up the fields.
    if (typeof type !== 'string' || !Object.hasOwn(catalog, type)) {
      problems.push(`${path}.type must be one of ${Object.keys(catalog).join(', ')}`);
      return;
    }
    problems.push(...fieldProblems(type, given, path));
    if (!withChildren.has(type)) return;
    if (!Array.isArray(children)) problems.push(`${path}.children must be a list`);
    else if (count <= mostComponents)
      children.forEach((child, index) => void check(child, `${path}.children[${index}]`));
  };
  check(root, 'root');
  // The root counts too: a Stack with 99 texts passes, one with 100 makes 101. Beyond the limit
  // `check` goes no deeper, but the rest of a list already begun is still counted.
  if (count > mostComponents) problems.push(`There may be ${mostComponents} components at most`);
  // The cast rests on the checks above; the block is the input object itself, not a copy.
  return problems.length > 0 ? { problems } : { block: input as UiBlock };
}

/**
 * Expects a type that the catalog has.
 */
function fieldProblems(type: string, given: Readonly<Record<string, unknown>>, path: string): string[] {
  const fields = catalog[type]!;
  const wrong = Object.entries(fields).flatMap(([name, { check, must, optional }]) => {
    // Null counts as left out, which suits optional fields; a required one still goes to its check
    // and fails there.
    const isMissing = given[name] === undefined || given[name] === null;
    return (isMissing && optional) || check(given[name]) ? [] : [`${path}.${name} must be ${must}`];
  });
  // A “colour” on a Text at the root gives “root: Text has no field “colour””.
  const unknown = Object.keys(given).filter(name => !Object.hasOwn(fields, name));
  return [...wrong, ...unknown.map(name => `${path}: ${type} has no field “${name}”`)];
}

/**
 * Yields a component before its children, depth first, and walks on only as the caller asks for
 * more.
 */
export function* componentsIn(component: UiComponent): Generator<UiComponent> {
  yield component;
  if ('children' in component) for (const child of component.children) yield* componentsIn(child);
}

/**
 * A Button has a label as well, but holds no answer, so it isn't among them.
 */
export const isInput = ({ type }: UiComponent): boolean =>
  ['TextInput', 'NumberInput', 'Choice', 'Checkbox'].includes(type);
