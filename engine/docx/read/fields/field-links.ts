// Where a click on a field's result leads.
import { fieldParts, firstArgument, hasSwitch } from './field-code.ts';

export type FieldLinkTarget = { readonly uri: string } | { readonly anchor: string };

export function fieldHyperlink(code: string): FieldLinkTarget | undefined {
  const { name, args } = fieldParts(code);
  if (name === 'REF' || name === 'PAGEREF' || name === 'NOTEREF') {
    const anchor = args[0];
    // The bookmark has to come first: for "REF \h a" the first token is the switch while
    // firstArgument finds "a", so there is no link.
    return anchor && firstArgument(args) === anchor && hasSwitch(args, 'h') ? { anchor } : undefined;
  }
  return name === 'HYPERLINK' ? linkOf(args) : undefined;
}

function linkOf(args: readonly string[]): FieldLinkTarget | undefined {
  let target: string | undefined;
  let anchor: string | undefined;
  for (let at = 0; at < args.length; at++) {
    const token = args[at]!;
    const option = token.toLowerCase();
    // Taking the value along keeps it from counting as the target, so "\l here" gives an anchor
    // alone.
    if (option === '\\l') anchor = args[++at];
    else if (option === '\\o' || option === '\\t') at++;
    else if (!token.startsWith('\\')) target ??= token;
  }
  // An empty target counts as none, which leaves the anchor by itself.
  if (target) return { uri: anchor ? `${target}#${anchor}` : target };
  return anchor ? { anchor } : undefined;
}
