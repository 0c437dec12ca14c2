// Slips of the fingers that are no words of their language, so nobody can have meant them.

/** What was typed, and behind it what it should be. */
const slips = {
  en: `abotu about|abscence absence|accomodate accommodate|acheive achieve|adn and|agian again|ahppen happen|
    alot a lot|alwasy always|alwyas always|aparent apparent|aquire acquire|arguement argument|basicly basically|
    becasue because|becuase because|beacuse because|beggining beginning|beleive believe|buisness business|
    catagory category|cna can|comittee committee|commited committed|completly completely|concious conscious|
    coudl could|couldnt couldn’t|definately definitely|definitly definitely|didnt didn’t|diffrent different|
    doesnt doesn’t|doign doing|dont don’t|embarass embarrass|enviroment environment|existance existence|
    familar familiar|firend friend|foriegn foreign|freind friend|gaurantee guarantee|goign going|
    goverment government|haev have|hte the|htat that|hvae have|immediatly immediately|independant independent|
    isnt isn’t|knwo know|konw know|liek like|maintainance maintenance|mispell misspell|neccessary necessary|
    necesary necessary|noticable noticeable|occassion occasion|occured occurred|occurence occurrence|
    oppurtunity opportunity|peopel people|poeple people|posession possession|prefered preferred|probaly probably|
    realy really|recieve receive|recieved received|recomend recommend|refered referred|relevent relevant|
    seperate separate|shoudl should|smae same|succesful successful|successfull successful|suprise surprise|
    taht that|teh the|tehre there|thier their|thikn think|thsi this|tihs this|tkae take|tomorow tomorrow|
    truely truly|untill until|usefull useful|waht what|wasnt wasn’t|wehn when|whcih which|whihc which|wierd weird|
    wiht with|woudl would|yuo you|yoru your`,
  de: `aslo also|auhc auch|bischen bisschen|desshalb deshalb|druch durch|dsa das|eien eine|eigendlich eigentlich|
    entgültig endgültig|hbaen haben|ihc ich|imemr immer|irgendwei irgendwie|keien keine|kien kein|köntne könnte|
    mti mit|nciht nicht|ncoh noch|nihct nicht|nru nur|odre oder|oedr oder|orginal original|shcon schon|
    seperat separat|sidn sind|sihc sich|tortzdem trotzdem|uach auch|udn und|vieleicht vielleicht|
    vorraussichtlich voraussichtlich|wrid wird|wriklich wirklich|wudre wurde|zwsichen zwischen`,
};

/**
 * Built once on loading: a language's short tag leads to its own map from slip to word. Slips must
 * be listed in small letters, since `meantWord` looks them up that way, and of two entries for one
 * slip the later would win. Maps have no inherited keys, so typing "constructor" finds nothing.
 */
const words = new Map(
  Object.entries(slips).map(([language, listed]) => {
    // Trimming takes off the line breaks and indents of the lists above. Below, each pair is
    // parted at its first blank only, so "alot a lot" makes "alot" lead to "a lot".
    const pairs = listed.split('|').map(slip => slip.trim());
    return [
      language,
      new Map(pairs.map(pair => [pair.split(' ', 1)[0]!, pair.slice(pair.indexOf(' ') + 1)])),
    ];
  }),
);

/** The word that was meant, with its capital; nothing for words that may be right. */
export function meantWord(typed: string, language: string): string | undefined {
  // The region doesn't count: "de-AT" looks in the list for "de". A language without a list, such
  // as "fr", gives undefined here, and so no correction.
  const known = words.get(language.toLowerCase().split('-')[0]!);
  const lower = typed.toLocaleLowerCase();
  const meant = known?.get(lower);
  // Behind the first letter, everything must have been typed small. "Teh" goes on, while "TEH" and
  // "tEH" are left alone, as such capitals may be meant.
  if (!meant || typed.slice(1) !== lower.slice(1)) return undefined;
  // A first letter that was typed small takes the word as listed. Otherwise the capital moves to
  // the first letter of the meant word, which may be a different one: "Hte" becomes "The", and
  // "Alot" becomes "A lot".
  return typed[0] === lower[0] ? meant : meant[0]!.toLocaleUpperCase() + meant.slice(1);
}
