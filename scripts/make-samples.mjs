// Draws the pictures of the sample shops and channels into backend/samples/pictures, so that the samples need no
// photos of real people: node scripts/make-samples.mjs [name]
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { root } from './lib/tools.mjs';

const SIDE = 640;

/** A background like printed cotton: rings and leaves in three colours. */
const wax = (id, ground, ring, dot, size = 80) => `
  <pattern id="${id}" width="${size}" height="${size}" patternUnits="userSpaceOnUse" patternTransform="rotate(12)">
    <g transform="scale(${size / 80})">
      <rect width="80" height="80" fill="${ground}"/>
      <circle cx="40" cy="40" r="27" fill="none" stroke="${ring}" stroke-width="5"/>
      <circle cx="40" cy="40" r="17" fill="none" stroke="${dot}" stroke-width="4" stroke-dasharray="5 5"/>
      <circle cx="40" cy="40" r="8" fill="${ring}"/>
      ${[0, 80].flatMap((x) => [0, 80].map((y) => `<path transform="translate(${x} ${y}) rotate(45)" d="M-17 0Q0-11 17 0Q0 11-17 0Z" fill="${dot}"/>`)).join('')}
    </g>
  </pattern>`;

const light = (id, from, to) => `
  <radialGradient id="${id}" cx="0.38" cy="0.3" r="0.85"><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></radialGradient>`;

const shadow = (x, y, rx, ry) =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="#2a1408" opacity="0.28" filter="url(#soft)"/>`;
const each = (list, draw) => list.map(draw).join('');

/** A table with a cloth, and the bowl that holds most dishes. */
const table = (cloth, wall) => `
  <rect width="400" height="400" fill="url(#${wall})"/>
  <path d="M0 262Q200 236 400 262V400H0Z" fill="url(#${cloth})"/>
  <path d="M0 262Q200 236 400 262V274Q200 248 0 274Z" fill="#fff" opacity="0.25"/>`;
const bowl = (y, colour, rim) => `
  ${shadow(200, y + 112, 140, 20)}
  <path d="M62 ${y}Q70 ${y + 112} 200 ${y + 114}Q330 ${y + 112} 338 ${y}Z" fill="url(#${colour})"/>
  <path d="M82 ${y + 36}Q200 ${y + 74} 318 ${y + 36}" fill="none" stroke="${rim}" stroke-width="7" stroke-dasharray="14 9" opacity="0.9"/>
  <ellipse cx="200" cy="${y}" rx="140" ry="44" fill="${rim}"/>`;

const pictures = {
  ndole: `${wax('cloth', '#c8452f', '#f4c04e', '#7c1f1f')}${light('wall', '#fff3da', '#f0c98c')}${light('clay', '#a65a32', '#5c2a14')}${light('leaf', '#5f8f35', '#24471a')}
    ${table('cloth', 'wall')}${bowl(196, 'clay', '#e9b872')}
    <ellipse cx="200" cy="195" rx="126" ry="37" fill="url(#leaf)"/>
    ${each(
      [
        [110, 190, 20],
        [150, 208, -12],
        [186, 178, 30],
        [232, 204, 8],
        [262, 184, -25],
        [290, 199, 16],
        [205, 219, 3],
      ],
      ([x, y, turn]) =>
        `<path transform="translate(${x} ${y}) rotate(${turn})" d="M-17 0Q0-9 17 0Q0 9-17 0Z" fill="#86b34c" opacity="0.85"/>`,
    )}
    ${each(
      [
        [138, 180, 10],
        [228, 184, -30],
        [258, 207, 160],
      ],
      ([x, y, turn]) =>
        `<g transform="translate(${x} ${y}) rotate(${turn})"><path d="M-16 6Q-14-14 8-12Q22-8 17 5Q10-4 0-2Q-8 1-8 9Z" fill="#f58e62"/><path d="M-9-4L-3 1M-1-9L2-3M8-10L8-4" stroke="#d65f35" stroke-width="2.4"/></g>`,
    )}
    ${each(
      [
        [318, 292, -18],
        [346, 314, -8],
        [300, 322, -26],
      ],
      ([x, y, turn]) =>
        `<g transform="translate(${x} ${y}) rotate(${turn})"><rect x="-34" y="-12" width="68" height="25" rx="12" fill="#d98a1f"/><rect x="-34" y="-13" width="68" height="20" rx="10" fill="#f7c34a"/><path d="M-22-5H18" stroke="#fde08b" stroke-width="4" stroke-linecap="round"/></g>`,
    )}`,

  beignets: `${wax('cloth', '#1f5f6b', '#f2d06b', '#f08a4b')}${light('wall', '#fdf1e0', '#e8bf92')}${light('gold', '#f9c766', '#a95a16')}${light('red', '#b8402a', '#651a12')}${light('white', '#ffffff', '#d9d2c6')}
    ${table('cloth', 'wall')}${shadow(200, 312, 168, 26)}
    <ellipse cx="200" cy="292" rx="168" ry="52" fill="url(#white)"/><ellipse cx="200" cy="286" rx="138" ry="38" fill="#efe7da"/>
    ${each(
      [
        [128, 262, 40],
        [196, 272, 42],
        [92, 286, 34],
        [160, 294, 38],
        [156, 226, 39],
        [118, 222, 30],
      ].sort((a, b) => a[1] - b[1]),
      ([x, y, r]) =>
        `<circle cx="${x}" cy="${y}" r="${r}" fill="url(#gold)"/><path d="M${x - r * 0.5} ${y - r * 0.45}Q${x - r * 0.1} ${y - r * 0.8} ${x + r * 0.35} ${y - r * 0.55}" stroke="#fff2c8" stroke-width="5" fill="none" stroke-linecap="round" opacity="0.7"/>`,
    )}
    <path d="M222 244Q226 314 284 316Q342 314 346 244Z" fill="url(#white)"/><ellipse cx="284" cy="244" rx="62" ry="19" fill="#f6f1e8"/><ellipse cx="284" cy="245" rx="53" ry="14" fill="url(#red)"/>
    ${each(
      [
        [252, 243],
        [270, 250],
        [284, 240],
        [300, 248],
        [316, 243],
        [262, 237],
        [306, 238],
      ],
      ([x, y], i) =>
        `<ellipse cx="${x}" cy="${y}" rx="9" ry="5.5" transform="rotate(${i * 47} ${x} ${y})" fill="#8f2b1d"/>`,
    )}`,

  bissap: `${wax('cloth', '#f0b43c', '#b3303a', '#1f6d58')}${light('wall', '#e8f5ec', '#9dcfb4')}${light('juice', '#e0264f', '#7d0b2b')}
    ${table('cloth', 'wall')}${shadow(190, 338, 86, 16)}
    <path d="M118 104L138 330Q190 346 242 330L262 104Z" fill="#fff" opacity="0.45"/>
    <path d="M124 150L140 324Q190 338 240 324L256 150Q190 168 124 150Z" fill="url(#juice)"/>
    <ellipse cx="190" cy="150" rx="66" ry="13" fill="#f0567a"/>
    ${each(
      [
        [158, 160, 14],
        [206, 168, -18],
        [180, 192, 30],
      ],
      ([x, y, turn]) =>
        `<rect x="${x - 16}" y="${y - 16}" width="32" height="32" rx="6" transform="rotate(${turn} ${x} ${y})" fill="#fff" opacity="0.42"/>`,
    )}
    <path d="M222 60L196 296" stroke="#fff" stroke-width="10" stroke-linecap="round" opacity="0.9"/><path d="M222 60L196 296" stroke="#1f6d58" stroke-width="10" stroke-dasharray="13 13"/>
    <path d="M136 128L150 300" stroke="#fff" stroke-width="8" stroke-linecap="round" opacity="0.5"/>
    <g transform="translate(304 286)">${each([0, 72, 144, 216, 288], (turn) => `<path transform="rotate(${turn})" d="M0 0Q-34-30-12-60Q0-70 12-60Q34-30 0 0Z" fill="#d81e4a" stroke="#8e0d2e" stroke-width="2"/>`)}<circle r="13" fill="#5c0a20"/><path d="M0 0L22-26" stroke="#f7d774" stroke-width="6" stroke-linecap="round"/></g>`,

  pagnes: `${wax('one', '#20558a', '#f5c542', '#ffffff', 56)}${wax('two', '#c43b2a', '#ffd9a0', '#40100c', 56)}${wax('three', '#2c7a4b', '#f7e08a', '#0f3d24', 56)}${wax('four', '#e5982a', '#7a2350', '#fff3d4', 56)}${light('wall', '#fbeee2', '#e3bd9c')}${light('wood', '#a5703f', '#5f3a1c')}
    <rect width="400" height="400" fill="url(#wall)"/><path d="M0 318H400V400H0Z" fill="url(#wood)"/><path d="M0 318H400V328H0Z" fill="#d9a56d" opacity="0.6"/>${shadow(200, 330, 160, 16)}
    ${each(
      [
        ['one', 262, 56, 0],
        ['two', 206, 56, 10],
        ['three', 150, 56, -8],
        ['four', 94, 56, 5],
      ],
      ([cloth, y, h, x]) =>
        `<g transform="translate(${x} 0)"><rect x="54" y="${y}" width="292" height="${h}" rx="26" fill="url(#${cloth})"/><path d="M84 ${y + h / 2}H346" stroke="#000" stroke-width="3" opacity="0.22"/><rect x="54" y="${y}" width="292" height="13" rx="6" fill="#fff" opacity="0.2"/><rect x="54" y="${y + h - 10}" width="292" height="10" rx="5" fill="#000" opacity="0.2"/></g>`,
    )}`,

  kaba: `${wax('cloth', '#7b2d8b', '#f6c445', '#f08db0', 62)}${light('wall', '#fdf3ea', '#efcbb4')}
    <rect width="400" height="400" fill="url(#wall)"/><path d="M40 62H360" stroke="#8a5a33" stroke-width="10" stroke-linecap="round"/>
    <path d="M200 62V84M200 84Q200 94 190 98L138 122M200 92L262 122" stroke="#5b3a20" stroke-width="6" fill="none" stroke-linecap="round"/>${shadow(200, 372, 120, 12)}
    <path d="M158 114Q200 146 242 114L276 128Q330 160 344 212L300 236Q288 208 270 198L318 356Q200 384 82 356L130 198Q112 208 100 236L56 212Q70 160 124 128Z" fill="url(#cloth)"/>
    <path d="M158 114Q200 146 242 114L250 118Q200 162 150 118Z" fill="#f6c445"/><path d="M130 198Q200 218 270 198" stroke="#f6c445" stroke-width="8" fill="none"/><path d="M84 346Q200 374 316 346L319 358Q200 386 81 358Z" fill="#f6c445"/>
    ${each(
      [
        [168, 214, 146, 358],
        [200, 216, 200, 366],
        [232, 214, 254, 358],
      ],
      ([a, b, c, d]) => `<path d="M${a} ${b}L${c} ${d}" stroke="#3d0f49" stroke-width="4" opacity="0.28"/>`,
    )}`,

  basket: `${wax('cloth', '#f3e3c3', '#d0722c', '#2e7566')}${light('wall', '#eaf1ee', '#a9cbc2')}${light('raffia', '#eebf6d', '#a5652a')}
    ${table('cloth', 'wall')}${shadow(200, 340, 138, 18)}
    <path d="M120 190Q120 62 200 62Q280 62 280 190" fill="none" stroke="#7a4520" stroke-width="16"/><path d="M120 190Q120 62 200 62Q280 62 280 190" fill="none" stroke="#b9763a" stroke-width="8" stroke-dasharray="12 7"/>
    <path d="M74 180H326L296 330Q200 350 104 330Z" fill="url(#raffia)"/>
    ${each([0, 1, 2, 3, 4, 5], (row) =>
      each([...Array(13).keys()], (i) => {
        const y = 192 + row * 23;
        const half = 124 - row * 4.6;
        const w = (half * 2) / 13;
        const x = 200 - half + i * w;
        const c = row === 1 || row === 4 ? (i % 2 ? '#c0392b' : '#1f6d58') : (i + row) % 2 ? '#d99a48' : '#f5d08a';
        return `<rect x="${x + 1}" y="${y}" width="${w - 2}" height="19" rx="5" fill="${c}" opacity="0.92"/>`;
      }),
    )}
    <rect x="66" y="170" width="268" height="20" rx="10" fill="#8a5023"/><path d="M74 180H326" stroke="#e0ab67" stroke-width="5" stroke-dasharray="12 8"/>`,

  plantains: `${wax('cloth', '#2b6f8f', '#ffffff', '#f3bb3d')}${light('wall', '#fff5df', '#f2d196')}${light('green', '#b9cf4a', '#4f7a20')}${light('ripe', '#ffe27a', '#d99417')}
    ${table('cloth', 'wall')}${shadow(204, 336, 150, 18)}
    ${each(
      [
        ['green', -46, 0],
        ['ripe', -24, 6],
        ['green', -2, 8],
        ['ripe', 20, 6],
        ['ripe', 42, 0],
      ],
      ([skin, turn, drop]) =>
        `<g transform="translate(200 ${86 + drop}) rotate(${turn})"><path d="M-13 0Q-58 110-16 216Q-6 238 10 232Q-2 214 8 190Q28 100 15 0Z" fill="url(#${skin})"/><path d="M-4 12Q-38 112-6 214" stroke="#fff" stroke-width="4" fill="none" opacity="0.35"/><path d="M-10 226Q0 238 10 232L4 222Z" fill="#3a2a12"/></g>`,
    )}
    <path d="M176 96Q172 58 192 34H216Q226 62 226 96Q200 112 176 96Z" fill="#6f7f2a"/><ellipse cx="204" cy="35" rx="13" ry="6" fill="#c9c27a"/>`,

  avocados: `${wax('cloth', '#d9532c', '#ffe0a6', '#6c1d2b')}${light('wall', '#f4f6e4', '#cbd59b')}${light('skin', '#5d8a3a', '#1d3a1a')}${light('flesh', '#fbf3a8', '#b5cf5a')}${light('stone', '#b87440', '#54290f')}
    ${table('cloth', 'wall')}${shadow(134, 318, 86, 16)}${shadow(276, 346, 86, 16)}
    <path d="M134 82Q168 82 174 134Q180 176 204 214Q226 312 134 316Q42 312 64 214Q88 176 94 134Q100 82 134 82Z" fill="url(#skin)"/><path d="M112 122Q108 170 88 208" stroke="#b7d98b" stroke-width="8" fill="none" stroke-linecap="round" opacity="0.4"/>
    <g transform="translate(142 28) rotate(10 134 200)"><path d="M134 82Q168 82 174 134Q180 176 204 214Q226 312 134 316Q42 312 64 214Q88 176 94 134Q100 82 134 82Z" fill="#2c5423"/><path d="M134 94Q160 94 164 138Q170 180 192 218Q210 300 134 304Q58 300 76 218Q98 180 104 138Q108 94 134 94Z" fill="url(#flesh)"/><circle cx="134" cy="238" r="37" fill="url(#stone)"/><path d="M112 224Q120 208 136 208" stroke="#f3c79b" stroke-width="6" fill="none" stroke-linecap="round" opacity="0.7"/></g>`,

  pineapple: `${wax('cloth', '#1f7a5a', '#ffd65c', '#0d3f31')}${light('wall', '#fdeee6', '#f2b99b')}${light('gold', '#ffd35a', '#c06a12')}
    ${table('cloth', 'wall')}${shadow(200, 350, 92, 16)}
    ${each([-62, 62, -44, 44, -27, 27, -10, 10], (turn, i) => `<path transform="translate(200 150) rotate(${turn})" d="M-13 0Q-16-70 0-${104 + i * 5}Q16-70 13 0Z" fill="${i % 2 ? '#2f7d3c' : '#4f9e46'}" stroke="#1d5a2b" stroke-width="2"/>`)}
    <clipPath id="fruit"><ellipse cx="200" cy="246" rx="80" ry="104"/></clipPath><ellipse cx="200" cy="246" rx="80" ry="104" fill="url(#gold)"/>
    <g clip-path="url(#fruit)">${each([...Array(18).keys()], (i) => `<path d="M${i * 30 - 110} 130L${i * 30 + 90} 360M${i * 30 - 10} 130L${i * 30 - 210} 360" stroke="#9a4f0c" stroke-width="4.5" opacity="0.7"/>`)}${each([...Array(9).keys()], (row) => each([...Array(8).keys()], (i) => `<circle cx="${97 + i * 30 + (row % 2) * 15}" cy="${147 + row * 26}" r="3.6" fill="#6d3206"/>`))}</g>
    <path d="M144 194Q132 244 150 296" stroke="#fff3b8" stroke-width="9" fill="none" stroke-linecap="round" opacity="0.55"/>`,

  coast: `<linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#f47f4c"/><stop offset="0.5" stop-color="#fbc36a"/><stop offset="1" stop-color="#ffe9b8"/></linearGradient><linearGradient id="sea" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#3c9aa0"/><stop offset="1" stop-color="#11505f"/></linearGradient>
    <rect width="400" height="400" fill="url(#sky)"/><circle cx="286" cy="126" r="44" fill="#fff3c9"/><circle cx="286" cy="126" r="66" fill="#fff3c9" opacity="0.3"/>
    <path d="M0 262Q70 220 116 166Q146 126 172 140Q216 178 262 214Q330 250 400 262V300H0Z" fill="#5a3f63"/><path d="M0 272Q90 250 150 236Q260 262 400 268V300H0Z" fill="#2f5b4a"/>
    <path d="M122 160Q146 126 172 140L186 153Q168 150 158 164Q146 152 122 160Z" fill="#fbe3c9" opacity="0.75"/><rect y="282" width="400" height="118" fill="url(#sea)"/>
    ${each(
      [
        [250, 296, 74],
        [262, 312, 52],
        [240, 330, 92],
        [268, 350, 44],
      ],
      ([x, y, w]) =>
        `<path d="M${x} ${y}h${w}" stroke="#ffe0a0" stroke-width="6" stroke-linecap="round" opacity="0.7"/>`,
    )}
    <path d="M56 336Q118 362 190 334L176 360Q118 372 74 360Z" fill="#3a1d12"/><path d="M56 336Q118 362 190 334" stroke="#e2a04e" stroke-width="5" fill="none"/><path d="M116 350V262" stroke="#3a1d12" stroke-width="5"/><path d="M120 268Q176 292 166 334L120 340Z" fill="#fff5e2"/><path d="M112 278Q78 306 80 334L112 338Z" fill="#d8432f"/>`,

  pot: `${wax('cloth', '#f3c14b', '#a82e2a', '#245c4c')}${light('wall', '#f2ead9', '#d3b48c')}${light('iron', '#6b6660', '#1e1b1a')}${light('stew', '#f08a3c', '#a6330f')}
    ${table('cloth', 'wall')}${shadow(200, 344, 142, 20)}
    ${each(
      [
        [142, 20],
        [200, 0],
        [256, 18],
      ],
      ([x, y]) =>
        `<path d="M${x} ${y + 134}q-24-28 0-54t0-54" stroke="#fff" stroke-width="13" fill="none" stroke-linecap="round" opacity="0.7"/>`,
    )}
    <path d="M70 212Q48 212 50 236Q52 254 76 250M330 212Q352 212 350 236Q348 254 324 250" stroke="#2c2826" stroke-width="13" fill="none"/>
    <path d="M70 190Q58 338 200 342Q342 338 330 190Z" fill="url(#iron)"/><ellipse cx="200" cy="190" rx="132" ry="36" fill="#3a3533"/><ellipse cx="200" cy="192" rx="118" ry="29" fill="url(#stew)"/>
    ${each(
      [
        [140, 188, '#f9d45c'],
        [182, 200, '#5d9a3c'],
        [226, 184, '#f9d45c'],
        [262, 196, '#d2261f'],
        [206, 208, '#d2261f'],
        [168, 178, '#5d9a3c'],
      ],
      ([x, y, c]) => `<ellipse cx="${x}" cy="${y}" rx="14" ry="7" fill="${c}"/>`,
    )}
    <path d="M262 188L338 74" stroke="#8b5426" stroke-width="14" stroke-linecap="round"/><path d="M266 182L338 74" stroke="#c98b4d" stroke-width="5" stroke-linecap="round"/>`,
};

const asked = process.argv.slice(2);
const folder = join(root, 'backend', 'samples', 'pictures');
mkdirSync(folder, { recursive: true });
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
  args: ['--no-sandbox'],
});
const page = await browser.newPage({ viewport: { width: SIDE, height: SIDE } });
for (const [name, drawing] of Object.entries(pictures)) {
  if (asked.length && !asked.includes(name)) continue;
  await page.setContent(`<style>body{margin:0}</style><svg width="${SIDE}" viewBox="0 0 400 400" xmlns="http://www.w3.org/2000/svg">
    <filter id="soft"><feGaussianBlur stdDeviation="7"/></filter>${drawing}</svg>`);
  writeFileSync(join(folder, `${name}.jpg`), await page.screenshot({ type: 'jpeg', quality: 78 }));
}
await browser.close();
