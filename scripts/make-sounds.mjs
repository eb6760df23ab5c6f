// Generates the app's seven sounds in assets/sounds. Run it again after changing one: node scripts/make-sounds.mjs
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './lib/tools.mjs';

const RATE = 16_000;

/** A struck tone, whose partials fade, the higher ones faster. */
function strike(start, pitch, { length = 1, level = 0.5, partials = [[1, 1]], bend = 0, attack = 0.004 } = {}) {
  return (time) => {
    const at = time - start;
    if (at < 0 || at > length) return 0;
    const slide = bend * (Math.exp(-at * 18) / -18 + 1 / 18);
    let sum = 0;
    for (const [ratio, strength] of partials) {
      sum +=
        strength * Math.exp((-at * (3 + ratio * 1.6)) / length) * Math.sin(2 * Math.PI * pitch * ratio * (at + slide));
    }
    return level * sum * Math.min(1, at / attack) * Math.min(1, (length - at) / 0.02);
  };
}

/** A steady telephone tone. */
function tone(start, length, pitches, level = 0.3) {
  return (time) => {
    const at = time - start;
    if (at < 0 || at > length) return 0;
    const edge = Math.min(1, at / 0.02, (length - at) / 0.02);
    return (
      (level * edge * pitches.reduce((sum, pitch) => sum + Math.sin(2 * Math.PI * pitch * at), 0)) / pitches.length
    );
  };
}

const kalimba = [
  [1, 1],
  [2.0, 0.25],
  [5.4, 0.12],
];
const bell = [
  [0.5, 0.35],
  [1, 1],
  [2.0, 0.5],
  [2.76, 0.35],
  [5.4, 0.15],
];
const drum = [
  [1, 1],
  [1.6, 0.4],
  [2.3, 0.15],
];
const melody = [523.25, 659.25, 783.99, 659.25, 880, 783.99];

const sounds = {
  chime: [1.1, strike(0, 783.99, { partials: kalimba }), strike(0.13, 1174.66, { partials: kalimba, length: 0.95 })],
  drum: [
    0.8,
    strike(0, 150, { partials: drum, bend: 0.5, length: 0.45, level: 0.8 }),
    strike(0.17, 205, { partials: drum, bend: 0.6, length: 0.45, level: 0.7 }),
    strike(0.34, 170, { partials: drum, bend: 0.4, length: 0.45, level: 0.8 }),
  ],
  pop: [0.22, strike(0, 420, { bend: -0.9, length: 0.2, level: 0.8, attack: 0.002 })],
  bell: [1.5, strike(0, 1046.5, { partials: bell, length: 1.5, level: 0.3 })],
  ring: [
    3,
    ...melody.map((pitch, note) => strike(note * 0.2, pitch, { partials: kalimba, length: 0.9, level: 0.45 })),
    ...[0, 0.4, 0.8, 1].map((start) => strike(start, 110, { partials: drum, bend: 0.4, length: 0.4, level: 0.4 })),
  ],
  ringback: [4, tone(0, 1.5, [425])],
  busy: [2, tone(0, 0.5, [425]), tone(1, 0.5, [425])],
};

for (const [name, [seconds, ...voices]] of Object.entries(sounds)) {
  const samples = Math.round(seconds * RATE);
  const wave = Buffer.alloc(44 + samples * 2);
  wave.write('RIFF', 0);
  wave.writeUInt32LE(36 + samples * 2, 4);
  wave.write('WAVEfmt ', 8);
  wave.writeUInt32LE(16, 16);
  wave.writeUInt16LE(1, 20);
  wave.writeUInt16LE(1, 22);
  wave.writeUInt32LE(RATE, 24);
  wave.writeUInt32LE(RATE * 2, 28);
  wave.writeUInt16LE(2, 32);
  wave.writeUInt16LE(16, 34);
  wave.write('data', 36);
  wave.writeUInt32LE(samples * 2, 40);
  for (let i = 0; i < samples; i++) {
    const sum = voices.reduce((total, voice) => total + voice(i / RATE), 0);
    wave.writeInt16LE(Math.round(Math.tanh(sum) * 32_000), 44 + i * 2);
  }
  writeFileSync(join(root, 'assets/sounds', `ruzu_${name}.wav`), wave);
}
