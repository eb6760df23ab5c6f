// The two wire formats of the live feed: 2.0.0 (arrays, binary broadcasts) and 1.0.0 (plain objects).
import { parseJson } from '../http.ts';

export type Version = '1.0.0' | '2.0.0';

export interface Frame {
  join_ref: string | null;
  ref: string | null;
  topic: string;
  event: string;
  payload: Record<string, unknown>;
}

/** A message from a client to a channel. Its body is passed on unchanged. */
export interface Broadcast {
  event: string;
  body: Buffer;
  json: boolean;
}

const FROM_CLIENT = 3;
const TO_CLIENT = 4;
const JSON_BODY = 1;

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

/** Returns null for anything that is not a frame, because clients can send any data. */
export function readFrame(data: Buffer, binary: boolean): { frame: Frame; broadcast?: Broadcast } | null {
  if (binary) return readBroadcast(data);
  let value: unknown;
  try {
    value = parseJson(data.toString());
  } catch {
    return null;
  }
  if (Array.isArray(value)) {
    const [join_ref, ref, topic, event, payload] = value;
    value = { join_ref, ref, topic, event, payload };
  }
  if (!isObject(value) || typeof value.topic !== 'string' || typeof value.event !== 'string') return null;
  const frame: Frame = {
    join_ref: textOrNull(value.join_ref),
    ref: textOrNull(value.ref),
    topic: value.topic,
    event: value.event,
    payload: isObject(value.payload) ? value.payload : {},
  };
  if (frame.event !== 'broadcast') return { frame };
  const event = frame.payload.event;
  if (typeof event !== 'string') return null;
  return { frame, broadcast: jsonBroadcast(event, frame.payload.payload) };
}

export const jsonBroadcast = (event: string, payload: unknown): Broadcast => ({
  event,
  body: Buffer.from(JSON.stringify(payload ?? {})),
  json: true,
});

function readBroadcast(data: Buffer) {
  if (data.length < 7 || data[0] !== FROM_CLIENT) return null;
  let offset = 7;
  const texts: string[] = [];
  for (const length of data.subarray(1, 6)) {
    if (offset + length > data.length) return null;
    texts.push(data.toString('utf8', offset, offset + length));
    offset += length;
  }
  const [join_ref = '', ref = '', topic = '', event = ''] = texts;
  const body = data.subarray(offset);
  const json = data[6] === JSON_BODY;
  if (json) {
    // A body that wrongly claims to be JSON would cause an error in every receiver.
    try {
      parseJson(body.toString());
    } catch {
      return null;
    }
  }
  const frame: Frame = { join_ref: join_ref || null, ref: ref || null, topic, event: 'broadcast', payload: {} };
  return { frame, broadcast: { event, body, json } };
}

export function writeFrame(version: Version, frame: Frame): string {
  const { join_ref, ref, topic, event, payload } = frame;
  return JSON.stringify(version === '1.0.0' ? frame : [join_ref, ref, topic, event, payload]);
}

/** Returns null if this version has no format for the broadcast. */
export function writeBroadcast(version: Version, topic: string, { event, body, json }: Broadcast) {
  const names = [Buffer.from(topic), Buffer.from(event)] as const;
  if (version === '2.0.0' && names.every((name) => name.length < 256)) {
    const head = [TO_CLIENT, names[0].length, names[1].length, 0, json ? JSON_BODY : 0];
    return Buffer.concat([Buffer.from(head), ...names, body]);
  }
  if (!json) return null;
  const payload = `{"type":"broadcast","event":${JSON.stringify(event)},"payload":${body.toString()}}`;
  const place = JSON.stringify(topic);
  return version === '2.0.0'
    ? `[null,null,${place},"broadcast",${payload}]`
    : `{"join_ref":null,"ref":null,"topic":${place},"event":"broadcast","payload":${payload}}`;
}
