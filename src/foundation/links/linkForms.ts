/**
 * Paths of the links that people share, on the web site and in the app's own scheme. Links can't open other screens.
 */

/**
 * Phone numbers contain an encoded plus and usernames an encoded at sign. Other encoded characters are refused:
 * screens decode the word and build new paths from it, so "..", "/" or "?" could lead to any screen of the app.
 */
const SIGN = '[\\w+@-]|%40|%2[Bb]';
const WORD = `(?:${SIGN})(?:${SIGN}|\\.)*`;
// `/channel/` also has screens that links must not open, so only an id is accepted there.
const LINK = new RegExp(
  `^/(?:(?:join|j|shop|s|c|u|pc|pay|l|sticker-pack)/${WORD}|channel/[0-9a-fA-F-]{36}|p/${WORD}/${WORD})/?$`,
);

export const isLinkPath = (path: string): boolean => LINK.test(path);
