// Signs by the names that people type for them behind a backslash, and names of functions.
import { inAlphabet } from '#math/model/alphabets.ts';

const table = `
alpha α beta β gamma γ delta δ epsilon ϵ varepsilon ε zeta ζ eta η theta θ vartheta ϑ iota ι kappa κ varkappa ϰ lambda λ
mu μ nu ν xi ξ omicron ο pi π varpi ϖ rho ρ varrho ϱ sigma σ varsigma ς tau τ upsilon υ phi ϕ varphi φ chi χ psi ψ omega ω
Gamma Γ Delta Δ Theta Θ Lambda Λ Xi Ξ Pi Π Sigma Σ Upsilon Υ Phi Φ Psi Ψ Omega Ω
pm ± mp ∓ times × div ÷ cdot ⋅ ast ∗ star ⋆ circ ∘ bullet ∙ cup ∪ cap ∩ vee ∨ lor ∨ wedge ∧ land ∧ setminus ∖ oplus ⊕
ominus ⊖ otimes ⊗ oslash ⊘ odot ⊙ dagger † ddagger ‡ uplus ⊎ sqcup ⊔ sqcap ⊓ wr ≀ diamond ⋄
leq ≤ le ≤ geq ≥ ge ≥ neq ≠ ne ≠ approx ≈ equiv ≡ sim ∼ simeq ≃ cong ≅ propto ∝ ll ≪ gg ≫ in ∈ notin ∉ ni ∋ subset ⊂
supset ⊃ subseteq ⊆ supseteq ⊇ prec ≺ succ ≻ preceq ≼ succeq ≽ parallel ∥ perp ⊥ mid ∣ vdash ⊢ dashv ⊣ models ⊨ asymp ≍
doteq ≐ sqsubseteq ⊑ sqsupseteq ⊒ bowtie ⋈ leqslant ⩽ geqslant ⩾ lesssim ≲ gtrsim ≳ subsetneq ⊊ supsetneq ⊋ nsubseteq ⊈
nsupseteq ⊉ nmid ∤ nparallel ∦ triangleq ≜ coloneqq ≔ nleq ≰ ngeq ≱
to → rightarrow → leftarrow ← gets ← leftrightarrow ↔ Rightarrow ⇒ Leftarrow ⇐ Leftrightarrow ⇔ implies ⟹ iff ⟺ mapsto ↦
uparrow ↑ downarrow ↓ updownarrow ↕ Uparrow ⇑ Downarrow ⇓ longrightarrow ⟶ longleftarrow ⟵ longleftrightarrow ⟷
nearrow ↗ searrow ↘ swarrow ↙ nwarrow ↖ hookrightarrow ↪ hookleftarrow ↩ rightharpoonup ⇀ leftharpoonup ↼
rightleftharpoons ⇌ longmapsto ⟼ Longrightarrow ⟹ Longleftarrow ⟸ Longleftrightarrow ⟺ rightrightarrows ⇉
infty ∞ partial ∂ nabla ∇ forall ∀ exists ∃ nexists ∄ emptyset ∅ neg ¬ lnot ¬ angle ∠ triangle △ hbar ℏ ell ℓ Re ℜ Im ℑ
aleph ℵ wp ℘ prime ′ degree ° dots … ldots … cdots ⋯ vdots ⋮ ddots ⋱ therefore ∴ because ∵ top ⊤ bot ⊥ surd √ imath ı
jmath ȷ varnothing ∅ complement ∁ checkmark ✓ hslash ℏ beth ℶ measuredangle ∡
sum ∑ prod ∏ coprod ∐ int ∫ iint ∬ iiint ∭ oint ∮ oiint ∯ bigcup ⋃ bigcap ⋂ bigvee ⋁ bigwedge ⋀ bigoplus ⨁ bigotimes ⨂
bigodot ⨀ biguplus ⨄ bigsqcup ⨆
backslash \\ lbrace { rbrace } langle ⟨ rangle ⟩ lceil ⌈ rceil ⌉ lfloor ⌊ rfloor ⌋ vert | lvert | rvert | Vert ‖ lVert ‖ rVert ‖ lbrack [ rbrack ]`;

/** For the linear form alone: what LaTeX writes in another way. */
const linearTable = `sqrt √ cbrt ∛ qdrt ∜ matrix ■ eqarray █ rect ▭ box □ phantom ⟡ overbar ¯ underbar ▁ overbrace ⏞
underbrace ⏟ hat \u0302 tilde \u0303 bar \u0305 dot \u0307 ddot \u0308 vec \u20d7 check \u030c breve \u0306 acute \u0301
grave \u0300 of ▒ funcapply \u2061 atop ¦ choose ⒞ over / below ┬ above ┴ open ├ close ┤ quad \u2003 cross ⨯`;

const pairsOf = (text: string): ReadonlyMap<string, string> => {
  const words = text.trim().split(/[ \n]+/);
  return new Map(words.flatMap((word, at) => (at % 2 ? [] : [[word, words[at + 1]!] as const])));
};

/** Letters and signs that have the same name everywhere. */
export const symbols = pairsOf(table);

const linearSymbols = pairsOf(linearTable);

/** What people type for signs that their keys lack. */
const typedTable = `<= ≤ >= ≥ << ≪ >> ≫ -> → +- ± -+ ∓ /= ≠ ~= ≅ := ≔ ... …`;
const typedSigns = pairsOf(typedTable);

/** The sign for which a text ends in other signs, and these. */
export function signAtEnd(text: string): readonly [typed: string, sign: string] | undefined {
  return [...typedSigns].find(([typed]) => text.endsWith(typed));
}

/**
 * A whole line with these signs, and without the blanks of `a / b`. Words and what is behind a backslash stay as they are.
 */
export const withTypedSigns = (line: string): string =>
  line.replace(/"[^"]*"|\\.|[<>/~:]=|<<|>>|->|\+-|-\+|\.{3}| ?\/ /g, typed =>
    typed.trim() === '/' ? '/' : (typedSigns.get(typed) ?? typed),
  );

/** The sign of a name that was typed behind a backslash. */
export const symbolNamed = (name: string): string | undefined =>
  linearSymbols.get(name) ?? symbols.get(name) ?? letterNamed(name);

/** `\doubleR` is ℝ. */
function letterNamed(name: string): string | undefined {
  const [, alphabet, letter] = /^(double|script|fraktur)([A-Za-z])$/.exec(name) ?? [];
  return letter && inAlphabet(letter, alphabet === 'double' ? 'double-struck' : alphabet!, false);
}

const names = new Map([...symbols].reverse().map(([name, sign]) => [sign, name]));

export const nameOfSymbol = (sign: string): string | undefined => names.get(sign);

/** Functions that are written upright, with what they are applied to behind them. */
export const functionNames: ReadonlySet<string> = new Set(
  `sin cos tan cot sec csc arcsin arccos arctan sinh cosh tanh coth sech csch log ln lg exp lim liminf limsup max min sup inf
  det dim ker deg gcd arg hom Pr mod`.split(/\s+/),
);

/** The name of a function with which a text ends. */
export function functionAtEnd(text: string): string | undefined {
  const [letters] = /[A-Za-z]*$/.exec(text)!;
  for (let from = 0; from < letters.length; from++)
    if (functionNames.has(letters.slice(from))) return letters.slice(from);
  return undefined;
}

/** What a function is applied to without a blank between them. */
export const beginsOperand = /^(?:[([{⟨⌈⌊|‖√∛∜]|(?![A-Za-z])[\p{L}\p{Nd}])/u;

/** Functions whose limits stand below their name. */
export const hasLimitBelow = (name: string): boolean =>
  /^(?:lim(?:inf|sup)?|max|min|sup|inf|det|gcd|Pr)$/.test(name);

/** Large operators, which stand before what they gather. */
export const isLargeOperator = (sign: string): boolean => /^[∑∏∐∫-∳⋀-⋃⨀-⨆]$/u.test(sign);

/** Their limits usually stand beside them. */
export const isIntegral = (sign: string): boolean => /^[∫-∳]$/u.test(sign);
