/**
 * Reads the header of a VP8 packet, which stays readable when the picture is encrypted. The picture id is removed:
 * receivers then rely on the sequence numbers of the packets, which are rewritten for each receiver.
 */
export function readPicture(payload: Buffer): { startsKeyFrame: boolean; payload: Buffer } {
  const first = payload[0] ?? 0;
  let length = 1;
  if (first & 0x80) {
    const has = payload[1] ?? 0;
    length++;
    if (has & 0x80) length += (payload[length] ?? 0) & 0x80 ? 2 : 1;
    if (has & 0x40) length++;
    if (has & 0x30) length++;
  }
  if (payload.length <= length) return { startsKeyFrame: false, payload };
  const isStart = (first & 0x17) === 0x10;
  const startsKeyFrame = isStart && (payload[length]! & 1) === 0;
  const rest = payload.subarray(length - 1);
  rest[0] = first & 0x7f;
  return { startsKeyFrame, payload: rest };
}
