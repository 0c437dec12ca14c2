// The style rules of a page of the web, of which only the looks of text stay. They are taken as the browser has read
// them: an address that is written with escapes is one all the same.

/** What `read-web.ts` asks for. None of these can name anything to be fetched. */
const looks =
  /^(?:display|color|background-color|font-(?:family|size|style|weight)|text-(?:align|decoration-line)|vertical-align|border-(?:top|right|bottom|left)-(?:style|width|color)|white-space(?:-collapse)?|text-wrap(?:-mode)?)$/;

/** A sheet that applies only where it is adopted. */
export function harmlessSheet(rules: string): CSSStyleSheet {
  // Such a sheet takes no imports.
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(rules);
  keepStyles(sheet);
  return sheet;
}

/** Takes everything but looks of text out of an element's or a rule's own declarations. */
export function keepLooks(style: CSSStyleDeclaration): void {
  const kept = [...style]
    .filter(name => looks.test(name))
    .map(name => [name, style.getPropertyValue(name), style.getPropertyPriority(name)] as const);
  style.cssText = '';
  for (const [name, value, priority] of kept) style.setProperty(name, value, priority);
}

function keepStyles(group: Pick<CSSGroupingRule, 'cssRules' | 'deleteRule'>): void {
  for (let at = group.cssRules.length - 1; at >= 0; at--) {
    const rule = group.cssRules[at]!;
    if (rule instanceof CSSStyleRule) keepLooks(rule.style);
    if (rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule) keepStyles(rule);
    else group.deleteRule(at);
  }
}
