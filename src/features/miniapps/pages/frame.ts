/** Shared parts of the built-in pages: the app's styles, and the script to render and to call the app. */
import { OTHER_DIGITS } from '@/foundation/text/digits';
import { colors, fs, isDark, radius } from '@/foundation/ui/theme';

export interface BuiltInPage {
  title: string;
  about: string;
  /** Says which parts are only a demo. */
  demo: string;
  style?: string;
  /** Runs after `TOOLS` and renders into `main`. */
  script: string;
}

/** Blocks all network requests, so that a page can't leak user data. */
const POLICY = "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; font-src data:";

export const renderPage = ({ title, about, demo, style = '', script }: BuiltInPage): string => `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
<meta http-equiv="Content-Security-Policy" content="${POLICY}">
<title>${title}</title>
<style>${STYLE}${style}</style>
</head>
<body>
<header><h1>${title}</h1><p>${about}</p></header>
<p class="demo">${demo}</p>
<main></main>
<script>${TOOLS}${script}</script>
</body>
</html>`;

const STYLE = `
:root { color-scheme: ${isDark ? 'dark' : 'light'}; }
* { box-sizing: border-box; margin: 0; -webkit-tap-highlight-color: transparent; }
body {
  max-width: 560px; margin: 0 auto; padding: 12px 16px 28px; background: ${colors.ground}; color: ${colors.ink};
  font: 400 ${fs(16)}px/1.4 Figtree, system-ui, sans-serif; overflow-wrap: anywhere;
}
html { background: ${colors.ground}; -webkit-text-size-adjust: 100%; }
button, input, textarea { font: inherit; color: inherit; }
header { padding: 4px 4px 14px; }
h1 { font: 700 ${fs(28)}px/1.2 Bricolage, Figtree, system-ui, sans-serif; }
header p, .soft { color: ${colors.muted}; }
header p { margin-top: 4px; }
.soft { font-size: ${fs(14.5)}px; }
.demo {
  margin-bottom: 16px; padding: 10px 14px; border-radius: ${radius.md}px; background: ${colors.goldTint};
  color: ${colors.goldInk}; font-size: ${fs(14)}px;
}
main, .card { display: grid; grid-gap: 14px; grid-template-columns: minmax(0, 1fr); }
.card { padding: 16px; border-radius: ${radius.lg}px; background: ${colors.surface}; }
h2 { font-weight: 700; font-size: ${fs(17)}px; line-height: 1.3; }
.heading { margin: 6px 4px -4px; }
.price { font-weight: 700; white-space: nowrap; }
.row { display: flex; align-items: center; }
.row > * + * { margin-left: 12px; }
.grows { flex: 1; min-width: 0; }
.main, .plain {
  display: block; width: 100%; min-height: 54px; padding: 8px 16px; border: 2px solid ${colors.primary};
  border-radius: ${radius.lg}px; background: ${colors.primary}; color: #fff; font-weight: 700; font-size: ${fs(16.5)}px; cursor: pointer;
}
.plain { background: none; color: ${colors.primary}; }
.danger { border-color: transparent; color: ${colors.danger}; }
button:active { opacity: 0.8; }
:focus { outline: none; }
:focus-visible { outline: 3px solid ${colors.gold}; outline-offset: 2px; }
label { display: block; font-weight: 600; font-size: ${fs(14)}px; color: ${colors.inkSoft}; }
input, textarea {
  display: block; width: 100%; min-height: 54px; margin-top: 6px; padding: 10px 14px; border: 2px solid ${colors.primary};
  border-radius: ${radius.md}px; background: ${colors.surface}; color: ${colors.ink}; font-weight: 600; font-size: ${fs(17)}px;
}
input:focus, textarea:focus { box-shadow: 0 0 0 4px ${colors.tint}; outline: none; }
::placeholder { color: ${colors.example}; font-weight: 400; opacity: 1; }
textarea { min-height: 112px; resize: vertical; }
.pill {
  min-height: 44px; padding: 6px 14px; border: 2px solid ${colors.line}; border-radius: 999px; background: none;
  color: ${colors.ink}; font-weight: 600; font-size: ${fs(15)}px; white-space: nowrap; cursor: pointer;
}
.pill.on { border-color: ${colors.primary}; background: ${colors.tint}; }
.good { color: ${colors.forest}; font-weight: 700; }
dialog {
  width: calc(100% - 48px); max-width: 420px; margin: auto; padding: 24px 20px 16px; border: 1px solid ${colors.line};
  border-radius: ${radius.xl}px; background: ${colors.surface}; color: ${colors.ink}; font-size: ${fs(16.5)}px;
}
dialog::backdrop { background: ${colors.overlay}; }
dialog p { font-weight: 500; }
.answers { display: flex; justify-content: flex-end; margin-top: 20px; }
.answers button {
  min-width: 64px; min-height: 44px; padding: 8px 16px; border: 0; border-radius: 999px; background: none;
  color: ${colors.primary}; font-weight: 700; cursor: pointer;
}
.answers .no { color: ${colors.muted}; }
`;

/** Inserts texts as text nodes, never as markup. Old phones run this script, so use no syntax newer than ES2017. */
const TOOLS = String.raw`
const waiting = new Map();
let lastId = 0;
window.__ruzuReply = (id, result) => {
  const done = waiting.get(id);
  waiting.delete(id);
  if (done) done(result);
};
const ruzu = (method, params) => new Promise((done) => {
  lastId += 1;
  waiting.set(lastId, done);
  window.ReactNativeWebView.postMessage(JSON.stringify({ id: lastId, method, params: params || {} }));
});

const restore = async (key) => {
  try {
    return JSON.parse(await ruzu('storageGet', { key }));
  } catch (error) {
    return null;
  }
};
const store = (key, value) => ruzu('storageSet', { key, value: JSON.stringify(value) });
/** Resolves to null when the payment failed or was cancelled. */
const pay = async (amount, description) => {
  if (amount > 1000000) {
    await say('At most 1 000 000 FCFA');
    return null;
  }
  const answer = await ruzu('pay', { amount, description });
  return answer && answer.status === 'completed' ? answer : null;
};
/** Passes on each payment that was approved after the page had been closed. */
const takeMissed = async (take) => {
  const paid = await ruzu('pay', { missed: true });
  if (paid.status !== 'completed') return;
  await take(paid);
  takeMissed(take);
};
const testMark = (paid) => (paid.test ? ' (test)' : '');

const fcfa = (amount) => String(Math.round(amount)).replace(/\B(?=(\d{3})+$)/g, ' ') + ' FCFA';
/** Only the digits of a typed text, as 0 to 9. */
const digitsOf = (text) => text.replace(/\D/g, (char) => {
  const at = '${OTHER_DIGITS}'.indexOf(char);
  return at < 0 ? '' : at % 10;
});

const main = document.querySelector('main');
const el = (tag, props, ...children) => {
  const made = document.createElement(tag);
  for (const name of Object.keys(props || {})) {
    if (/^(aria-|role)/.test(name)) made.setAttribute(name, props[name]);
    else made[name] = props[name];
  }
  made.append(...children.filter((child) => child !== false && child !== null));
  return made;
};
const card = (...children) => el('section', { className: 'card' }, ...children);
const heading = (text) => el('h2', {}, text);
const button = (label, onclick, className) => el('button', { type: 'button', className: className || 'main', onclick }, label);
const labelled = (label, input) => el('label', {}, label, input);
const numberInput = () => el('input', { inputMode: 'numeric', autocomplete: 'off' });
const textInput = () => el('input', { autocomplete: 'off' });

/** Replaces the page's content and restores the keyboard focus. */
const show = (...children) => {
  const focused = document.activeElement && document.activeElement.id;
  main.textContent = '';
  main.append(...children.filter(Boolean));
  const again = focused && document.getElementById(focused);
  if (again) again.focus();
};

/** Replaces alert() and confirm(), which the page's sandbox blocks. */
const dialog = (text, answers) => new Promise((done) => {
  const box = el('dialog', {}, el('p', {}, text));
  const end = (answer) => {
    box.remove();
    done(answer);
  };
  box.append(el('div', { className: 'answers' }, ...answers.map(([label, answer, className]) => button(label, () => end(answer), className || 'yes'))));
  box.oncancel = () => end(false);
  document.body.append(box);
  box.showModal();
});
const say = (text) => dialog(text, [['OK', true]]);
const ask = (text) => dialog(text, [['Cancel', false, 'no'], ['OK', true]]);
`;
