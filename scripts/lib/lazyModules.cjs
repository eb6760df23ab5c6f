// These modules load their named imports on first use, because the first screens need less than half of all modules.
// Exceptions are the chat screen, which is preloaded, and ciphers, which would look up their helpers in each of their
// many rounds. `src/shell/fromStart.ts` lists the modules that must be loaded even if unused.
const LAZY = [
  /\/node_modules\/(?!@noble\/)/,
  /\/src\/platform\/secureItems\.web\.ts$/,
  /\/src\/(?!screens|bubbles|features\/chat\/(?!notices|index|ui)).*(\.tsx|\/(index|ui)\.ts)$/,
  /\/src\/(features(?!\/chat\/)|messaging\/(actionQueue|chatService|list|ownSettings|searchIndex)|session|shell)\b/,
];

exports.isLazy = (file) => LAZY.some((pattern) => pattern.test(file));
