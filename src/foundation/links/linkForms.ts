/** The paths of links that people share, on the web site and by the app's own scheme. Other screens open only from inside. */

/**
 * A phone number has an encoded plus, a username an encoded at sign. Screens decode the word and build new paths with it, where
 * any other encoded sign ("..", "/", "?") could lead to every screen of the app.
 */
const SIGN = '[\\w+@-]|%40|%2[Bb]';
const WORD = `(?:${SIGN})(?:${SIGN}|\\.)*`;
// Channels have screens of their own beside the one that a link names.
const LINK = new RegExp(
  `^/(?:(?:join|j|shop|s|c|u|pc|pay|l|sticker-pack)/${WORD}|channel/[0-9a-fA-F-]{36}|p/${WORD}/${WORD})/?$`,
);

export const isLinkPath = (path: string): boolean => LINK.test(path);
