// These load what they import by name when they first use it: the first screens need less than half of all modules. Not so the
// screen of a chat, which is loaded before somebody opens it, and ciphers, whose many rounds would look for their helpers each
// time. What has to be there whether or not it is used is listed in `src/shell/fromStart.ts`.
const LAZY = [
  /\/node_modules\/(?!@noble\/)/,
  /\/src\/(?!screens|messages|features\/chat\/(?!notices|index|ui)).*(\.tsx|\/(index|ui)\.ts)$/,
  /\/src\/(features(?!\/chat\/)|messaging\/(actionQueue|chatService|list)|session|shell)\b/,
];

exports.isLazy = (file) => LAZY.some((pattern) => pattern.test(file));
