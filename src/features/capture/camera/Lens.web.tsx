import { useEffect, useImperativeHandle, useRef, useState } from 'react';
import { drawJpeg, withVideo } from '@/platform/browserPictures';
import type { LensProps } from './Lens';

/** Phones record in the first format. Browsers without an AAC encoder support the second. */
const FORMATS = ['video/mp4;codecs=avc1,mp4a.40.2', 'video/mp4;codecs=avc1,opus', 'video/mp4', 'video/webm'];
const SOUND_BITS = 64_000;
const FILM_BITS = 3_000_000;
/** The browser encodes video with a delay and drops the frames in progress when the recorder stops, so stopping waits. */
const REST_MS = 300;
/** The torch needs a moment until the picture is bright. */
const LAMP_MS = 400;

/** Camera features of browsers that TypeScript's types lack. */
type Track = Omit<MediaStreamTrack, 'getCapabilities' | 'applyConstraints'> & {
  getCapabilities?(): { torch?: boolean; zoom?: { min: number; max: number } };
  applyConstraints(wanted: { advanced: { torch?: boolean; zoom?: number }[] }): Promise<void>;
};

const stop = (stream: MediaStream | null) => {
  for (const track of stream?.getTracks() ?? []) track.stop();
};

/** Photos have more pixels than videos. Round videos show only the centre, so a wider picture would waste data. */
const sizeFor = ({ quality, mode }: LensProps): MediaTrackConstraints => {
  if (quality === '480p') return { width: { ideal: 480 }, height: { ideal: 480 }, aspectRatio: { ideal: 1 } };
  return mode === 'video'
    ? { width: { ideal: 1280 }, height: { ideal: 720 } }
    : { width: { ideal: 1920 }, height: { ideal: 1080 } };
};

async function open(props: LensProps, last: string | undefined) {
  const size = sizeFor(props);
  const audio = props.mode === 'video';
  const wanted = { ...size, facingMode: { ideal: props.facing === 'front' ? 'user' : 'environment' } };
  const stream = await navigator.mediaDevices.getUserMedia({ audio, video: wanted });
  const found = await navigator.mediaDevices.enumerateDevices();
  const cameras = found.flatMap(({ kind, deviceId }) => (kind === 'videoinput' ? [deviceId] : []));
  const at = cameras.indexOf(last ?? '');
  const next = cameras[(at + 1) % cameras.length];
  if (at < 0 || !next || next === last || stream.getVideoTracks()[0]!.getSettings().deviceId !== last) {
    return { stream, cameras };
  }
  // Cameras of computers don't report which way they face, so the browser has opened the same one again.
  stop(stream);
  const other = { ...size, deviceId: { exact: next } };
  return { stream: await navigator.mediaDevices.getUserMedia({ audio, video: other }), cameras };
}

export function Lens(props: LensProps) {
  const { ref, facing, mode, flash, torch = false, zoom = 0, bitRate = FILM_BITS } = props;
  const now = useRef(props);
  now.current = props;
  const video = useRef<HTMLVideoElement>(null);
  const endFilm = useRef(() => {});
  /** The camera that was opened last, and the requested direction. */
  const shown = useRef<{ id?: string; facing: LensProps['facing'] }>(null);
  const [track, setTrack] = useState<Track | null>(null);

  useEffect(() => {
    let isOpen = true;
    let stream: MediaStream | null = null;
    const isTurned = shown.current && shown.current.facing !== facing;
    const start = async () => {
      const opened = await open({ ...now.current, facing, mode }, isTurned ? shown.current?.id : undefined);
      stream = opened.stream;
      const element = video.current;
      if (!isOpen || !element) return stop(stream);
      const camera = stream.getVideoTracks()[0] as unknown as Track;
      shown.current = { id: camera.getSettings().deviceId, facing };
      element.srcObject = stream;
      await element.play();
      if (!isOpen) return;
      setTrack(camera);
      const light = !!camera.getCapabilities?.().torch;
      now.current.onReady({ light, flip: opened.cameras.length > 1 });
    };
    start().catch(() => {
      if (isOpen) now.current.onFail();
    });
    return () => {
      isOpen = false;
      // A video that is still being recorded ends with the camera and is delivered.
      stop(stream);
      setTrack(null);
    };
  }, [facing, mode]);

  useEffect(() => {
    const range = track?.getCapabilities?.().zoom;
    const at = range && range.min + zoom * (range.max - range.min);
    if (at) track.applyConstraints({ advanced: [{ zoom: at }] }).catch(() => {});
  }, [track, zoom]);
  const lamp = async (on: boolean) => {
    if (track?.getCapabilities?.().torch) await track.applyConstraints({ advanced: [{ torch: on }] }).catch(() => {});
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: `lamp` belongs to the track
  useEffect(() => {
    if (torch) lamp(true);
    return () => {
      if (torch) lamp(false);
    };
  }, [track, torch]);

  useImperativeHandle(ref, () => ({
    async takePicture() {
      const { videoWidth: width, videoHeight: height } = video.current!;
      if (!width) throw new Error('The camera shows nothing yet');
      const flashes = flash === 'on';
      if (flashes) {
        await lamp(true);
        await new Promise((lit) => setTimeout(lit, LAMP_MS));
      }
      try {
        return await drawJpeg(video.current!, { width, height }, { quality: 0.9 });
      } finally {
        if (flashes) lamp(false);
      }
    },
    film({ maxMs, maxBytes = Number.POSITIVE_INFINITY }) {
      const recorder = new MediaRecorder(video.current!.srcObject as MediaStream, {
        mimeType: FORMATS.find((format) => MediaRecorder.isTypeSupported(format)),
        videoBitsPerSecond: bitRate,
        audioBitsPerSecond: SOUND_BITS,
      });
      const pieces: Blob[] = [];
      const end = () => {
        if (recorder.state !== 'recording') return;
        recorder.pause();
        setTimeout(() => recorder.state !== 'inactive' && recorder.stop(), REST_MS);
      };
      endFilm.current = end;
      return new Promise((resolve, reject) => {
        const timer = setTimeout(end, maxMs);
        let size = 0;
        recorder.ondataavailable = ({ data }) => {
          pieces.push(data);
          size += data.size;
          if (size >= maxBytes) end();
        };
        recorder.onerror = () => reject(new Error('The browser could not film'));
        recorder.onstop = () => {
          clearTimeout(timer);
          const film = URL.createObjectURL(new Blob(pieces, { type: recorder.mimeType }));
          // A browser under heavy load may record only the sound.
          withVideo(film, async ({ videoWidth }) => resolve(videoWidth ? film : null)).catch(() => resolve(null));
        };
        recorder.start(1000);
      });
    },
    stop: () => endFilm.current(),
  }));

  // The live picture is mirrored unless the camera faces away from the user. The photo itself isn't.
  const isMirror = track?.getSettings().facingMode !== 'environment';
  return <video ref={video} muted playsInline style={{ ...filling, transform: isMirror ? 'scaleX(-1)' : undefined }} />;
}

const filling = { position: 'absolute', width: '100%', height: '100%', objectFit: 'cover' } as const;
