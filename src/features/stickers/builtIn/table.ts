/** The built-in stickers. Messages contain their ids, so an id must never change. */
const EMOJI = (
  '😂 ❤️ 🔥 👍 🙏 😍 😭 🎉 😎 🤣 🥰 🤔 👏 💯 🇨🇲 ⚽ 💪 😴 🤝 🎂 ' +
  '😅 🥲 😡 🙄 😱 🤩 😘 🤗 🙌 👀 💃 🕺 🍲 🍗 🥤 🌶️ 🦁 🏆 💐 💰'
).split(' ');

interface WordSticker {
  id: string;
  text: string;
  bg: string;
  fg: string;
  /** Degrees, clockwise. */
  tilt: number;
}

const word = (id: string, text: string, bg: string, fg: string, tilt: number): WordSticker => ({
  id,
  text,
  bg,
  fg,
  tilt,
});

/** Sayings in French, Pidgin and the street French of Cameroon. They are the same in every language of the app. */
export const WORDS: readonly WordSticker[] = [
  word('ondit', 'On dit quoi ?', '#B2432A', '#FFFFFF', -4),
  word('wetidey', 'Weti dey?', '#1F4A3C', '#FCEFC7', 3),
  word('nowahala', 'No wahala!', '#E9B44C', '#221812', -2),
  word('cava', 'Ça va aller 🙏', '#F6E2D8', '#B2432A', 2),
  word('merci', 'Merci beaucoup!', '#1F4A3C', '#FFFFFF', -3),
  word('jarrive', "J'arrive! 🏃", '#B2432A', '#FCEFC7', 4),
  word('ouestu', 'Tu es où ?', '#FCEFC7', '#1F4A3C', -2),
  word('bonne', 'Bonne arrivée!', '#DCE8E2', '#1F4A3C', 3),
  word('courage', 'Courage 💪', '#E9B44C', '#221812', -4),
  word('bravo', 'Bravo! 👏', '#1F4A3C', '#E9B44C', 2),
  word('anniv', 'Joyeux anniv 🎂', '#B2432A', '#FFFFFF', -3),
  word('mbom', 'Mbom! 🤝', '#F6E2D8', '#221812', 4),
  word('lol', 'Je meurs 😂', '#FCEFC7', '#B2432A', -2),
  word('goodnight', 'Bonne nuit 🌙', '#221812', '#FCEFC7', 2),
  word('wait', 'Attends un peu', '#DCE8E2', '#B2432A', -3),
  word('love', 'Je t’aime ❤️', '#B2432A', '#FFFFFF', 3),
  word('comment', "Ça c'est comment ?", '#1F4A3C', '#FFFFFF', -3),
  word('ashia', 'Ashia 🙏', '#FCEFC7', '#B2432A', 2),
  word('lefeu', "C'est le feu! 🔥", '#B2432A', '#FCEFC7', -4),
  word('pasdansca', 'Je ne suis pas dans ça', '#DCE8E2', '#1F4A3C', 3),
  word('onvafaire', 'On va faire comment ?', '#E9B44C', '#221812', -2),
  word('wanda', 'Wanda! 😱', '#221812', '#E9B44C', 4),
  word('idicome', 'I di come!', '#1F4A3C', '#E9B44C', -3),
  word('naso', 'Na so 🤷', '#F6E2D8', '#221812', 2),
  word('mola', 'Mola! 🤜🤛', '#B2432A', '#FFFFFF', -2),
  word('mago', 'Ma go ❤️', '#FCEFC7', '#B2432A', 3),
  word('laisse', 'Laisse ça! ✋', '#DCE8E2', '#B2432A', -4),
  word('tuestue', "Tu m'as tué 😂", '#E9B44C', '#221812', 2),
  word('lions', 'Allez les Lions! 🦁', '#1F4A3C', '#E9B44C', -3),
  word('seulement', 'Ça va aller seulement', '#F6E2D8', '#1F4A3C', 3),
  word('prier', 'Il faut prier 🙏', '#221812', '#FFFFFF', -2),
  word('tuasvu', 'Tu as vu non ? 👀', '#FCEFC7', '#1F4A3C', 4),
  word('grandfrere', 'Grand frère 🙌', '#B2432A', '#FCEFC7', -3),
  word('tchop', 'On tchop! 🍲', '#E9B44C', '#B2432A', 2),
  word('dako', "D'accord 👌", '#DCE8E2', '#221812', -2),
  word('massa', 'Massa! 😎', '#221812', '#FCEFC7', 3),
  word('wehdone', 'Weh done! 👏', '#1F4A3C', '#FFFFFF', -4),
  word('jesuisla', 'Moi-même je suis là', '#F6E2D8', '#B2432A', 2),
  word('bonappetit', 'Bon appétit! 😋', '#E9B44C', '#221812', -3),
  word('felicitations', 'Félicitations! 🎉', '#B2432A', '#FFFFFF', 3),
];

export const EMOJI_IDS: readonly string[] = EMOJI.map((emoji) => `e:${emoji}`);
export const WORD_IDS: readonly string[] = WORDS.map(({ id }) => `t:${id}`);
const STICKER_IDS: readonly string[] = [...EMOJI_IDS, ...WORD_IDS];

export const isSticker = (id: string): boolean => STICKER_IDS.includes(id);
