/**
 * Runs in the page before the app: replaces the microphone with a voice, and measures the audio and traffic of calls.
 */

export interface Watching extends Window {
  /** Time when the latest call first played audio, on a clock that all pages share. */
  heardAt: number;
  /** Bytes sent and received by all calls so far, including the packet headers. */
  mediaBytes(): Promise<{ sent: number; received: number }>;
}

export function watchCalls() {
  const page = window as unknown as Watching;
  const connections: RTCPeerConnection[] = [];
  const PACKET_HEAD = 28;

  function waitForSound(track: MediaStreamTrack) {
    const sound = new AudioContext();
    const ear = sound.createAnalyser();
    sound.createMediaStreamSource(new MediaStream([track])).connect(ear);
    const heard = new Float32Array(ear.fftSize);
    const timer = setInterval(() => {
      ear.getFloatTimeDomainData(heard);
      if (!heard.some((value) => Math.abs(value) > 0.01)) return;
      page.heardAt = performance.timeOrigin + performance.now();
      clearInterval(timer);
      void sound.close();
    }, 5);
  }

  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(...settings: ConstructorParameters<typeof RTCPeerConnection>) {
      super(...settings);
      connections.push(this);
      this.addEventListener('track', ({ track }) => track.kind === 'audio' && waitForSound(track));
    }
  };
  page.mediaBytes = async () => {
    const all = { sent: 0, received: 0 };
    for (const connection of connections) {
      for (const entry of (await connection.getStats()).values()) {
        if (entry.type !== 'transport') continue;
        all.sent += entry.bytesSent + PACKET_HEAD * entry.packetsSent;
        all.received += entry.bytesReceived + PACKET_HEAD * entry.packetsReceived;
      }
    }
    return all;
  };

  /** A continuous voice. The browser's fake microphone only beeps once a second. */
  function voice(): MediaStreamTrack {
    const sound = new AudioContext();
    const out = sound.createMediaStreamDestination();
    const throat = new OscillatorNode(sound, { type: 'sawtooth', frequency: 130 });
    const melody = new OscillatorNode(sound, { frequency: 0.7 });
    const syllables = new OscillatorNode(sound, { frequency: 4 });
    const loudness = new GainNode(sound, { gain: 0.5 });
    melody.connect(new GainNode(sound, { gain: 25 })).connect(throat.frequency);
    syllables.connect(new GainNode(sound, { gain: 0.35 })).connect(loudness.gain);
    for (const frequency of [600, 1400, 2600]) {
      throat.connect(new BiquadFilterNode(sound, { type: 'bandpass', frequency, Q: 4 })).connect(loudness);
    }
    loudness.connect(out);
    for (const part of [throat, melody, syllables]) part.start();
    return out.stream.getAudioTracks()[0]!;
  }
  const { mediaDevices } = navigator;
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  mediaDevices.getUserMedia = async (wanted) => {
    const stream = await open(wanted);
    for (const track of stream.getAudioTracks()) {
      track.stop();
      stream.removeTrack(track);
      stream.addTrack(voice());
    }
    return stream;
  };

  // The data saving mode limits calls only on mobile data.
  Object.defineProperty(navigator, 'connection', { value: Object.assign(new EventTarget(), { type: 'cellular' }) });
}
