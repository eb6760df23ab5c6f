/**
 * Saves data by sending audio in fewer, longer packets: at the usual fifty packets a second, the headers are larger than
 * the audio. The media client has no option for this, but browsers and phones follow the packet time in the server's SDP
 * answer.
 */
import { EngineEvent, type Room } from 'livekit-client';

const PACKET_MS = 60;

export const withLongPackets = (sdp: string): string =>
  sdp
    .split(/^(?=m=)/m)
    .map((section) =>
      section.startsWith('m=audio')
        ? `${section.replace(/^a=ptime:.*\r?\n/gm, '').trimEnd()}\r\na=ptime:${PACKET_MS}\r\n`
        : section,
    )
    .join('');

/** Call this before the room connects. */
export function sendLongPackets({ engine }: Room): void {
  engine.on(EngineEvent.TransportsCreated, (transport) => {
    const take = transport.setRemoteDescription.bind(transport);
    transport.setRemoteDescription = (answer, offerId) =>
      take({ type: answer.type, sdp: answer.sdp && withLongPackets(answer.sdp) }, offerId);
  });
}
