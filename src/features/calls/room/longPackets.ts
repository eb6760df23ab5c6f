/**
 * Sends sound in fewer, longer packets where data is dear: the heads of the usual fifty a second weigh more than the sound in
 * them. The media client has no option for it, but browsers and phones follow what the server's answer asks for.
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

/** Call it before the room connects. */
export function sendLongPackets({ engine }: Room): void {
  engine.on(EngineEvent.TransportsCreated, (transport) => {
    const take = transport.setRemoteDescription.bind(transport);
    transport.setRemoteDescription = (answer, offerId) =>
      take({ type: answer.type, sdp: answer.sdp && withLongPackets(answer.sdp) }, offerId);
  });
}
