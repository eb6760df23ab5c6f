/** Generates videos for tests. Runs in a browser, because Node has no video codecs. */
import { AudioBufferSource, BufferTarget, CanvasSource, Mp4OutputFormat, Output, Quality } from 'mediabunny';

const RATE = 3;
const SIZE = { width: 960, height: 540 };
const SHIFT = 200;

/** A video with the size and bitrate of a phone's recording, a tone, and a new colour each second. Returns base64. */
export async function makeFilm(seconds: number): Promise<string> {
  const canvas = new OffscreenCanvas(SIZE.width, SIZE.height);
  const brush = canvas.getContext('2d')!;
  const target = new BufferTarget();
  const output = new Output({ format: new Mp4OutputFormat(), target });
  const pictures = new CanvasSource(canvas, { codec: 'avc', quality: new Quality({ bitrate: 8_000_000 }) });
  const sound = new AudioBufferSource({ codec: 'opus', quality: new Quality({ bitrate: 64_000 }) });
  output.addVideoTrack(pictures);
  output.addAudioTrack(sound);
  await output.start();

  const context = new OfflineAudioContext(1, 48_000 * seconds, 48_000);
  const tone = context.createOscillator();
  tone.connect(context.destination);
  tone.start();
  await sound.add(await context.startRendering());
  sound.close();

  // Without grain the video would compress far better than a real one.
  const grain = new OffscreenCanvas(SIZE.width + SHIFT, SIZE.height + SHIFT);
  const specks = new ImageData(grain.width, grain.height);
  for (let at = 0; at < specks.data.length; at += 4) {
    specks.data.fill(Math.random() * 255, at, at + 3);
    specks.data[at + 3] = 110;
  }
  grain.getContext('2d')!.putImageData(specks, 0, 0);
  for (let frame = 0; frame < seconds * RATE; frame++) {
    brush.fillStyle = `hsl(${Math.floor(frame / RATE) * 18} 70% 50%)`;
    brush.fillRect(0, 0, SIZE.width, SIZE.height);
    brush.drawImage(grain, -Math.random() * SHIFT, -Math.random() * SHIFT);
    await pictures.add(frame / RATE, 1 / RATE);
  }
  await output.finalize();
  const bytes = new Uint8Array(target.buffer!);
  let text = '';
  for (let at = 0; at < bytes.length; at += 32_768) text += String.fromCharCode(...bytes.subarray(at, at + 32_768));
  return btoa(text);
}
