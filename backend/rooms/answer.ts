import type { MediaDescription, SessionDescription } from 'sdp-transform';
import { sdp } from './libraries.ts';
import { MAX_MESSAGE } from './mailbox.ts';
import type { Candidate } from './ports.ts';

/** How a section of the connection is used. The direction is that of the server's answer. */
export type Use =
  | { direction: 'inactive' }
  /** The client sends. Audio may be in stereo, repeated against packet loss (red), and paused during silence (dtx). */
  | { direction: 'recvonly'; stereo?: boolean; red?: boolean; dtx?: boolean }
  /** The client receives this stream. Its name identifies the track. */
  | { direction: 'sendonly'; ssrc: number; name: string };

interface Host {
  name: string;
  password: string;
  fingerprint: { algorithm: string; value: string };
  candidates: Candidate[];
}

export const extensions = {
  mid: 'urn:ietf:params:rtp-hdrext:sdes:mid',
  size: 'urn:ietf:params:rtp-hdrext:sdes:rtp-stream-id',
  level: 'urn:ietf:params:rtp-hdrext:ssrc-audio-level',
};

const codecs: Record<string, string[]> = { audio: ['red', 'opus'], video: ['vp8'] };

/**
 * Browsers start at 300 kbit/s and increase slowly, which causes blurred video and reports of a bad connection. The
 * sender's own limits still apply.
 */
const VIDEO_START = 'x-google-start-bitrate=2500';

/** The payload types that a section offers for the supported codecs. */
export function payloadTypes({ type, rtp }: MediaDescription): Map<number, string> {
  const known = (codecs[type] ?? []).flatMap((codec) => {
    const payload = rtp.find((one) => one.codec.toLowerCase() === codec)?.payload;
    return payload === undefined ? [] : [[payload, codec] as const];
  });
  return new Map(known);
}

/** A stopped section has port 0. So does an active one that only shares the connection of others. */
export const isStopped = ({ port, bundleOnly }: MediaDescription) => port === 0 && !bundleOnly;

function settingsOf(codec: string, opus: number, use: Use) {
  if (codec === 'vp8') return VIDEO_START;
  if (codec === 'red') return `${opus}/${opus}`;
  const wishes = use.direction === 'recvonly' ? [use.dtx && ';usedtx=1', use.stereo && ';stereo=1'] : [];
  return `minptime=10;useinbandfec=1${wishes.filter(Boolean).join('')}`;
}

function answerMedia(media: MediaDescription, use: Use, host: Host): MediaDescription {
  const shared = {
    type: media.type,
    protocol: media.protocol,
    mid: media.mid,
    connection: { version: 4, ip: '0.0.0.0' },
    iceUfrag: host.name,
    icePwd: host.password,
    fingerprint: { type: host.fingerprint.algorithm, hash: host.fingerprint.value },
    setup: 'passive',
    candidates: host.candidates.map(({ transport, ip, port }, i) => ({
      foundation: String(i + 1),
      component: 1,
      transport,
      // UDP is preferred, because TCP holds back newer audio until the older has arrived.
      priority: (transport === 'udp' ? 2_130_706_431 : 1_518_280_447) - i * 256,
      ip,
      port,
      type: 'host',
      tcptype: transport === 'tcp' ? 'passive' : undefined,
    })),
    endOfCandidates: 'end-of-candidates' as const,
  };
  if (media.type === 'application') {
    const data = { port: 9, payloads: 'webrtc-datachannel', sctpPort: 5000, maxMessageSize: MAX_MESSAGE };
    return { ...shared, ...data, rtp: [], fmtp: [] };
  }
  const types = [...payloadTypes(media)].filter(
    ([, codec]) => codec !== 'red' || use.direction !== 'recvonly' || use.red,
  );
  const opus = types.find(([, codec]) => codec === 'opus')?.[0] ?? 0;
  const sizes = use.direction === 'recvonly' ? (media.rids ?? []).filter(({ direction }) => direction === 'send') : [];
  return {
    ...shared,
    port: types.length > 0 && !isStopped(media) ? 9 : 0,
    payloads: types.map(([payload]) => payload).join(' ') || media.payloads,
    direction: use.direction,
    rtcpMux: 'rtcp-mux',
    rtcpRsize: 'rtcp-rsize',
    rtp: media.rtp.filter(({ payload }) => types.some(([type]) => type === payload)),
    fmtp: types.map(([payload, codec]) => ({ payload, config: settingsOf(codec, opus, use) })),
    rtcpFb: types.flatMap(([payload]) => [
      { payload, type: 'nack' },
      ...(media.type === 'video' ? [{ payload, type: 'nack', subtype: 'pli' }] : []),
    ]),
    ext: media.ext?.filter(({ uri }) => Object.values(extensions).includes(uri)),
    ...(sizes.length > 0 && {
      rids: sizes.map(({ id }) => ({ id, direction: 'recv' })),
      simulcast: { dir1: 'recv', list1: sizes.map(({ id }) => id).join(';') },
    }),
    ...(use.direction === 'sendonly' && {
      // The library's types declare a list here, but it reads and writes the line as plain text.
      msid: use.name as unknown as MediaDescription['msid'],
      ssrcs: [{ id: use.ssrc, attribute: 'cname', value: use.name.split('|')[0] }],
    }),
  };
}

export function answerTo(offer: SessionDescription, version: number, uses: Use[], host: Host): string {
  const media = offer.media.map((one, i) => answerMedia(one, uses[i]!, host));
  const mids = media.filter(({ port }) => port !== 0).map(({ mid }) => mid);
  return sdp.write({
    version: 0,
    origin: { username: '-', sessionId: 1, sessionVersion: version, netType: 'IN', ipVer: 4, address: '127.0.0.1' },
    name: '-',
    timing: { start: 0, stop: 0 },
    groups: [{ type: 'BUNDLE', mids: mids.join(' ') }],
    icelite: 'ice-lite',
    media,
  });
}
