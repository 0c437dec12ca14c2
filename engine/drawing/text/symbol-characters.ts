// Characters of symbol fonts as the Unicode characters that look the same, for bullets and text that would
// otherwise depend on a font that few systems have.

// Code in the symbol font (two hexadecimal digits), then the character.
const wingdings = `
21✏ 22✂ 23✁ 24👓 25🕭 26🕮 27🕯 28🕿 29✆ 2A🖂 2B🖃 2C📪 2D📫 2E📬 2F📭 30🗀 31🗁 32🗎 33🗏 34🗐 35🗄 36⏳ 37🖮 38🖰 39🖲
3A🖳 3B🖴 3C🖫 3D🖬 3E✇ 3F✍ 40🖎 41✌ 42🖏 43👍 44👎 45☜ 46☞ 47☝ 48☟ 49🖐 4A☺ 4B😐 4C☹ 4D💣 4E🕱 4F🏳 50🏱 51✈ 52☼
53🌢 54❄ 55🕆 56✞ 57🕈 58✠ 59✡ 5A☪ 5B☯ 5C🕉 5D☸ 5E♈ 5F♉ 60♊ 61♋ 62♌ 63♍ 64♎ 65♏ 66♐ 67♑ 68♒ 69♓ 6A🙰 6B🙵 6C● 6D❍
6E■ 6F□ 70□ 71❑ 72❒ 73⬧ 74⧫ 75◆ 76❖ 77⬥ 78⌧ 79⮹ 7A⌘ 7B🏵 7C🏶 7D🙶 7E🙷 80⓪ 81① 82② 83③ 84④ 85⑤ 86⑥ 87⑦ 88⑧ 89⑨
8A⑩ 8B⓿ 8C❶ 8D❷ 8E❸ 8F❹ 90❺ 91❻ 92❼ 93❽ 94❾ 95❿ 9E· 9F• A0▪ A1○ A2○ A3◉ A4◉ A5◎ A6◎ A7▪ A8◻ A9✦ AA✦ AB★ AC✶
AD✴ AE✹ AF✵ B0⯐ B1⌖ B2⟡ B3⌑ B5✪ B6✰ D5⌫ D6⌦ D8➢ DC➲ DF← E0→ E1↑ E2↓ E8➔ EF⇦ F0⇨ F1⇧ F2⇩ F3⬄ F4⇳ FB✗ FC✓ FD☒
FE☑ 96🙢 97🙠 98🙡 99🙣 9A🙞 9B🙜 9C🙝 9D🙟 B4⯑ B7🕐 B8🕑 B9🕒 BA🕓 BB🕔 BC🕕 BD🕖 BE🕗 BF🕘 C0🕙 C1🕚 C2🕛 C3⮰ C4⮱ C5⮲ C6⮳
C7⮴ C8⮵ C9⮶ CA⮷ CB🙪 CC🙫 CD🙕 CE🙔 CF🙗 D0🙖 D1🙐 D2🙑 D3🙒 D4🙓 D7⮘ D9⮙ DA⮛ DB⮈ DD⮉ DE⮋ E3↖ E4↗ E5↙ E6↘ E7🡸 E9🡹
EA🡻 EB🡼 EC🡽 ED🡿 EE🡾 F5⬁ F6⬀ F7⬃ F8⬂ F9▭ FA▫`;
/**
 * Codes whose character stays the same, such as `21!`, must be listed too: `symbolText` gives up
 * on a whole text when one of its codes has no entry. Digits look odd here: `300` is the code 30
 * followed by the character `0`.
 */
const symbol = `
21! 22∀ 23# 24∃ 25% 26& 27∋ 28( 29) 2A∗ 2B+ 2C, 2D− 2E. 2F/ 300 311 322 333 344 355 366 377 388 399 3A: 3B; 3C< 3D= 3E> 3F?
5B[ 5D] 5F_ 7B{ 7C| 7D} 7E∼ 40≅ 41Α 42Β 43Χ 44Δ 45Ε 46Φ 47Γ 48Η 49Ι 4Aϑ 4BΚ 4CΛ 4DΜ 4EΝ 4FΟ 50Π 51Θ 52Ρ 53Σ 54Τ 55Υ 56ς
57Ω 58Ξ 59Ψ 5AΖ 5C∴ 5E⊥ 61α 62β 63χ 64δ 65ε 66φ 67γ 68η 69ι 6Aϕ 6Bκ 6Cλ 6Dμ 6Eν 6Fο 70π 71θ 72ρ 73σ 74τ 75υ 76ϖ 77ω
78ξ 79ψ 7Aζ A1ϒ A2′ A3≤ A4⁄ A5∞ A6ƒ A7♣ A8♦ A9♥ AA♠ AB↔ AC← AD↑ AE→ AF↓ B0° B1± B2″ B3≥ B4× B5∝ B6∂ B7• B8÷ B9≠
BA≡ BB≈ BC… C0ℵ C4⊗ C5⊕ C6∅ C7∩ C8∪ C9⊃ CA⊇ CB⊄ CC⊂ CD⊆ CE∈ CF∉ D0∠ D1∇ D5∏ D6√ D7⋅ D8¬ D9∧ DA∨ DB⇔ DC⇐ DD⇑
DE⇒ DF⇓ E0◊ E5∑ F2∫ BD⏐ BE⎯ BF↵ C1ℑ C2ℜ C3℘ D2® D3© D4™ E1⟨ E2® E3© E4™ E6⎛ E7⎜ E8⎝ E9⎡ EA⎢ EB⎣ EC⎧ ED⎨ EE⎩ EF⎪ F1⟩
F3⌠ F4⎮ F5⌡ F6⎞ F7⎟ F8⎠ F9⎤ FA⎥ FB⎦ FC⎫ FD⎬ FE⎭`;
/** Of the editor that older equations were written with. */
const mtExtra = '4B… 4C⋯ 4D⋮ 4E⋰ 4F⋱ 68ℏ 6Cℓ 6D∓';
/**
 * Many of these characters lie beyond U+FFFF and take two UTF-16 units. That does no harm, since
 * an entry's character is everything after its first two digits.
 */
const webdings = `
21🕷 22🕸 23🕲 24🕶 25🏆 26🎖 27🖇 28🗨 29🗩 2A🗰 2B🗱 2C🌶 2D🎗 2E🙾 2F🙼 30🗕 31🗖 32🗗 33⏴ 34⏵ 35⏶ 36⏷ 37⏪ 38⏩ 39⏮ 3A⏭ 3B⏸ 3C⏹ 3D⏺
3E🗚 3F🗳 40🛠 41🏗 42🏘 43🏙 44🏚 45🏜 46🏭 47🏛 48🏠 49🏖 4A🏝 4B🛣 4C🔍 4D🏔 4E👁 4F👂 50🏞 51🏕 52🛤 53🏟 54🛳 55🕬 56🕫 57🕨 58🔈 59🎔 5A🎕
5B🗬 5C🙽 5D🗭 5E🗪 5F🗫 60⮔ 61✔ 62🚲 63⬜ 64🛡 65📦 66🛱 67⬛ 68🚑 69🛈 6A🛩 6B🛰 6C🟈 6D🕴 6E⬤ 6F🛥 70🚔 71🗘 72🗙 73❓ 74🛲 75🚇 76🚍 77⛳
78🛇 79⊖ 7A🚭 7B🗮 7C⏐ 7D🗯 7E🗲 80🚹 81🚺 82🛉 83🛊 84🚼 85👽 86🏋 87⛷ 88🏂 89🏌 8A🏊 8B🏄 8C🏍 8D🏎 8E🚘 8F🗠 90🛢 91💰 92🏷 93💳 94👪 95🗡
96🗢 97🗣 98✯ 99🖄 9A🖅 9B🖃 9C🖆 9D🖹 9E🖺 9F🖻 A0🕵 A1🕰 A2🖽 A3🖾 A4📋 A5🗒 A6🗓 A7📖 A8📚 A9🗞 AA🗟 AB🗃 AC🗂 AD🖼 AE🎭 AF🎜 B0🎘 B1🎙 B2🎧
B3💿 B4🎞 B5📷 B6🎟 B7🎬 B8📽 B9📹 BA📾 BB📻 BC🎚 BD🎛 BE📺 BF💻 C0🖥 C1🖦 C2🖧 C3🕹 C4🎮 C5🕻 C6🕼 C7📟 C8🖁 C9🖀 CA🖨 CB🖩 CC🖿 CD🖪 CE🗜 CF🔒
D0🔓 D1🗝 D2📥 D3📤 D4🕳 D5🌣 D6🌤 D7🌥 D8🌦 D9☁ DA🌧 DB🌨 DC🌩 DD🌪 DE🌬 DF🌫 E0🌜 E1🌡 E2🛋 E3🛏 E4🍽 E5🍸 E6🛎 E7🛍 E8Ⓟ E9♿ EA🛆 EB🖈 EC🎓
ED🗤 EE🗥 EF🗦 F0🗧 F1🛪 F2🐿 F3🐦 F4🐟 F5🐕 F6🐈 F7🙬 F8🙮 F9🙭 FA🙯 FB🗺 FC🌍 FD🌏 FE🌎 FF🕊`;
/**
 * Several codes may share a character, as 85 and 86 do. The tables therefore serve only from code
 * to character and can't be turned around without loss.
 */
const wingdings2 = `
21🖊 22🖋 23🖌 24🖍 25✄ 26✀ 27🕾 28🕽 29🗅 2A🗆 2B🗇 2C🗈 2D🗉 2E🗊 2F🗋 30🗌 31🗍 32📋 33🗑 34🗔 35🖵 36🖶 37🖷 38🖴 39🖭
3A🖯 3B🖱 3C🖒 3D🖓 3E🖘 3F🖙 40🖚 41🖛 42👈 43👉 44🖜 45🖝 46🖞 47🖟 48🖠 49🖡 4A👆 4B👇 4C🖢 4D🖣 4E🖑 4F✗ 50✓ 51🗵 52☑
53⮽ 54☒ 55⮾ 56⮿ 57🛇 58⦸ 59🙱 5A🙴 5B🙲 5C🙳 5D‽ 5E🙹 5F🙺 60🙻 61🙦 62🙤 63🙥 64🙧 65🙚 66🙘 67🙙 68🙛 69⓪ 6A① 6B②
6C③ 6D④ 6E⑤ 6F⑥ 70⑦ 71⑧ 72⑨ 73⑩ 74⓿ 75❶ 76❷ 77❸ 78❹ 79❺ 7A❻ 7B❼ 7C❽ 7D❾ 7E❿ 80☉ 81🌕 82☽ 83☾ 84¶ 85✝
86✝ 87🕜 88🕝 89🕞 8A🕟 8B🕠 8C🕡 8D🕢 8E🕣 8F🕤 90🕥 91🕦 92🕧 93🙨 94🙩 95⋅ 96• 97● 98⬤ 99⬤ 9A🞅 9B🞇 9C🞉 9D⊙ 9E⦿
9F🞌 A0🞍 A1▪ A2■ A3□ A4🞑 A5🞒 A6🞓 A7🞔 A8▣ A9🞕 AA🞖 AB🞗 AC🞘 AD⬩ AE◆ AF◇ B0🞚 B1◈ B2🞛 B3🞜 B4🞝 B5🞞 B6⬪ B7⬧
B8◊ B9🞠 BA◖ BB◗ BC⯊ BD⯋ BE⯀ BF⯁ C0⬟ C1⯂ C2⬣ C3⬢ C4⯃ C5⯄ C6🞡 C7🞢 C8🞣 C9🞤 CA🞥 CB🞦 CC🞧 CD🞨 CE🞩 CF🞪 D0🞫
D1🞬 D2🞭 D3🞮 D4🞯 D5🞰 D6🞱 D7🞲 D8🞳 D9🞴 DA🞵 DB🞶 DC🞷 DD🞸 DE🞹 DF🞺 E0🞻 E1🞼 E2🞽 E3🞾 E4🞿 E5🟀 E6🟂 E7🟄 E8🟆 E9🟉
EA🟊 EB✶ EC🟌 ED🟎 EE🟐 EF🟒 F0✹ F1🟃 F2🟇 F3✯ F4🟍 F5🟔 F6⯌ F7⯍ F8※ F9⁂`;
/**
 * White space separates the entries, so none can have a blank as its character; 56 and 57 have
 * visible signs instead. Codes may be left out, such as 7F, and their order doesn't matter.
 */
const wingdings3 = `
21⭠ 22⭢ 23⭡ 24⭣ 25⭦ 26⭧ 27⭩ 28⭨ 29⭰ 2A⭲ 2B⭱ 2C⭳ 2D⭶ 2E⭸ 2F⭻ 30⭽ 31⭤ 32⭥ 33⭪ 34⭬ 35⭫ 36⭭ 37⭍ 38⮠ 39⮡
3A⮢ 3B⮣ 3C⮤ 3D⮥ 3E⮦ 3F⮧ 40⮐ 41⮑ 42⮒ 43⮓ 44⮀ 45⮃ 46⭾ 47⭿ 48⮄ 49⮆ 4A⮅ 4B⮇ 4C⮏ 4D⮍ 4E⮎ 4F⮌ 50⭮ 51⭯ 52⎋
53⌤ 54⌃ 55⌥ 56␣ 57⍽ 58⇪ 59⮸ 5A🢠 5B🢡 5C🢢 5D🢣 5E🢤 5F🢥 60🢦 61🢧 62🢨 63🢩 64🢪 65🢫 66🡐 67🡒 68🡑 69🡓 6A🡔 6B🡕
6C🡗 6D🡖 6E🡘 6F🡙 70▲ 71▼ 72△ 73▽ 74◀ 75▸ 76◁ 77▷ 78◣ 79◢ 7A◤ 7B◥ 7C🞀 7D▸ 7E🞁 80🞃 81⯅ 82⯆ 83⯇ 84▶ 85⮜
86⮞ 87⮝ 88⮟ 89🠐 8A🠒 8B🠑 8C🠓 8D🠔 8E🠖 8F🠕 90🠗 91🠘 92🠚 93🠙 94🠛 95🠜 96🠞 97🠝 98🠟 99🠀 9A🠂 9B🠁 9C🠃 9D🠄 9E🠆
9F🠅 A0🠇 A1🠈 A2🠊 A3🠉 A4🠋 A5🠠 A6🠢 A7🠤 A8🠦 A9🠨 AA🠪 AB🠬 AC🢜 AD🢝 AE🢞 AF🢟 B0🠮 B1🠰 B2🠲 B3🠴 B4🠶 B5🠸 B6🠺 B7🠹
B8🠻 B9🢘 BA🢚 BB🢙 BC🢛 BD🠼 BE🠾 BF🠽 C0🠿 C1🡀 C2🡂 C3🡁 C4🡃 C5🡄 C6🡆 C7🡅 C8🡇 C9⮨ CA⮩ CB⮪ CC⮫ CD⮬ CE⮭ CF⮮ D0⮯
D1🡠 D2🡢 D3🡡 D4🡣 D5🡤 D6🡥 D7🡧 D8🡦 D9🡰 DA🡲 DB🡱 DC🡳 DD🡴 DE🡵 DF🡷 E0🡶 E1🢀 E2🢂 E3🢁 E4🢃 E5🢄 E6🢅 E7🢇 E8🢆 E9🢐
EA🢒 EB🢑 EC🢓 ED🢔 EE🢖 EF🢕 F0🢗`;
/**
 * Two font names use this table, so a change here shows in both.
 */
const dingbats = `
21✁ 22✂ 23✃ 24✄ 25☎ 26✆ 27✇ 28✈ 29✉ 2A☛ 2B☞ 2C✌ 2D✍ 2E✎ 2F✏ 30✐ 31✑ 32✒ 33✓ 34✔ 35✕ 36✖ 37✗ 38✘ 39✙ 3A✚ 3B✛ 3C✜ 3D✝
3E✞ 3F✟ 40✠ 41✡ 42✢ 43✣ 44✤ 45✥ 46✦ 47✧ 48★ 49✩ 4A✪ 4B✫ 4C✬ 4D✭ 4E✮ 4F✯ 50✰ 51✱ 52✲ 53✳ 54✴ 55✵ 56✶ 57✷ 58✸ 59✹ 5A✺
5B✻ 5C✼ 5D✽ 5E✾ 5F✿ 60❀ 61❁ 62❂ 63❃ 64❄ 65❅ 66❆ 67❇ 68❈ 69❉ 6A❊ 6B❋ 6C● 6D❍ 6E■ 6F❏ 70❐ 71❑ 72❒ 73▲ 74▼ 75◆ 76❖ 77◗
78❘ 79❙ 7A❚ 7B❛ 7C❜ 7D❝ 7E❞ A1❡ A2❢ A3❣ A4❤ A5❥ A6❦ A7❧ A8♣ A9♦ AA♥ AB♠ AC① AD② AE③ AF④ B0⑤ B1⑥ B2⑦ B3⑧ B4⑨ B5⑩ B6❶
B7❷ B8❸ B9❹ BA❺ BB❻ BC❼ BD❽ BE❾ BF❿ C0➀ C1➁ C2➂ C3➃ C4➄ C5➅ C6➆ C7➇ C8➈ C9➉ CA➊ CB➋ CC➌ CD➍ CE➎ CF➏ D0➐ D1➑ D2➒ D3➓
D4➔ D5→ D6↔ D7↕ D8➘ D9➙ DA➚ DB➛ DC➜ DD➝ DE➞ DF➟ E0➠ E1➡ E2➢ E3➣ E4➤ E5➥ E6➦ E7➧ E8➨ E9➩ EA➪ EB➫ EC➬ ED➭ EE➮ EF➯ F1➱
F2➲ F3➳ F4➴ F5➵ F6➶ F7➷ F8➸ F9➹ FA➺ FB➻ FC➼ FD➽ FE➾`;

/**
 * All tables are parsed once, when the module loads. The keys must be in lower case, because
 * `symbolText` looks names up that way. Trimming removes the line break at the start of most
 * tables, which would otherwise become an empty entry with NaN as its code. If a code stood twice
 * in a table, the later entry would win.
 */
const fonts: ReadonlyMap<string, ReadonlyMap<number, string>> = new Map(
  Object.entries({
    wingdings,
    webdings,
    symbol,
    'wingdings 2': wingdings2,
    'wingdings 3': wingdings3,
    'mt extra': mtExtra,
    'monotype sorts': dingbats,
    'zapf dingbats': dingbats,
    starsymbol: wingdings,
    opensymbol: wingdings,
  }).map(([font, table]) => [
    font,
    new Map(
      table
        .trim()
        .split(/\s+/)
        .map(entry => [Number.parseInt(entry.slice(0, 2), 16), entry.slice(2)]),
    ),
  ]),
);

/** They have signs from U+F000 on, and below that what Unicode has there. */
const usualBelow: ReadonlySet<string> = new Set(['starsymbol', 'opensymbol']);

/**
 * The text of a symbol font in Unicode characters; nothing when the font is no symbol font that is known here, or
 * one of the characters has no like. Files write the codes plainly or from U+F000 on.
 */
export function symbolText(text: string, font: string): string | undefined {
  const name = font.trim().toLowerCase();
  const characters = fonts.get(name);
  // Comes before the loop, so that an unknown font gives undefined even for an empty text, while a
  // known font gives an empty text back.
  if (characters === undefined) return undefined;
  let result = '';
  // Goes by code points, so a character of two UTF-16 units is looked up as one.
  for (const character of text) {
    const code = character.codePointAt(0)!;
    // The last two hexadecimal digits are the code in the font: U+F0B7 is B7, which is `•` in the
    // `symbol` table.
    const isOwn = code >= 0xf000 && code <= 0xf0ff;
    // In `wingdings`, both a plain `A` (41) and U+F041 become `✌`. In `opensymbol` only U+F041
    // does, and the plain `A` stays a letter.
    const known = !isOwn && usualBelow.has(name) ? character : characters.get(isOwn ? code - 0xf000 : code);
    // One character without a like voids the whole result, so callers never get a text that is
    // half converted. White space is exempt, as the tables have no entry for a plain space.
    if (known === undefined && character.trim() !== '') return undefined;
    // Only white space without an entry gets as far as the fallback, and it is kept as it is.
    result += known ?? character;
  }
  return result;
}
