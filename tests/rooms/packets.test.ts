import assert from 'node:assert/strict';
import { createSocket } from 'node:dgram';
import { before, test } from 'node:test';
import type { RtcpPacket, RtpHeader } from 'werift';
import { loadLibraries, proto, rtc } from '../../backend/rooms/libraries.ts';
import { countRollovers, type Link } from '../../backend/rooms/link.ts';
import type { Person } from '../../backend/rooms/person.ts';
import { Ports } from '../../backend/rooms/ports.ts';
import { Published } from '../../backend/rooms/published.ts';
import { Sections } from '../../backend/rooms/sections.ts';
import { Subscribed } from '../../backend/rooms/subscribed.ts';

before(loadLibraries);

test('a stream stays readable when many packets are lost around the wrap of the sequence numbers', () => {
  const keys = { localMasterKey: Buffer.alloc(16, 1), localMasterSalt: Buffer.alloc(12, 1) };
  const config = {
    keys: { ...keys, remoteMasterKey: keys.localMasterKey, remoteMasterSalt: keys.localMasterSalt },
    profile: 7,
  };
  const [sender, receiver] = [new rtc.SrtpSession(config), new rtc.SrtpSession(config)];
  countRollovers(receiver);
  const send = (number: number) => {
    sender.localContext.updateRolloverCount = (_, state) => {
      state.rolloverCounter = number >> 16;
    };
    const header = new rtc.RtpHeader({ ssrc: 5, payloadType: 111, sequenceNumber: number & 0xffff });
    return sender.encrypt(Buffer.from(String(number)), header);
  };
  const packets = new Map([0, 30_000, 60_000, 65_300, 65_400, 65_900, 66_000, 90_000].map((one) => [one, send(one)]));
  // Packet 65,400 arrives late, after the sequence numbers have wrapped.
  for (const number of [0, 30_000, 60_000, 65_300, 65_900, 65_400, 66_000, 90_000]) {
    const packet = rtc.RtpPacket.deSerialize(receiver.decrypt(packets.get(number)!));
    assert.equal(packet.payload.toString(), String(number));
  }
});

test('video that switches its size stays one stream, and lost packets are requested by their original numbers', () => {
  const asked: [ssrc: number, lost: number[]][] = [];
  const sent: { number: number; time: number; text: string }[] = [];
  const sender = {
    sendRtcp(packet: RtcpPacket) {
      if (!(packet instanceof rtc.RtcpTransportLayerFeedback) || !(packet.feedback instanceof rtc.GenericNack)) return;
      asked.push([packet.feedback.mediaSourceSsrc, packet.feedback.lost]);
    },
  } as Link;
  const receiver = {
    sendRtp: (payload: Buffer, { sequenceNumber, timestamp }: RtpHeader) =>
      sent.push({ number: sequenceNumber, time: timestamp, text: payload.subarray(2).toString() }),
  } as unknown as Link;
  const track = new Published(new proto.TrackInfo({ type: proto.TrackType.VIDEO }), 'PA_1', 'cid', sender);
  track.expect(new Map([[96, 'vp8']]), ['q', 'h']);
  const [small, large] = track.streams.map((stream, i) => Object.assign(stream, { ssrc: i + 1 }));
  const subscribed = new Subscribed(track, receiver);
  subscribed.start(new Map([['vp8', 100]]));
  const arrive = (stream: typeof small, sequenceNumber: number, text: string, startsKeyFrame = false) => {
    const header = new rtc.RtpHeader({ payloadType: 96, sequenceNumber, timestamp: sequenceNumber * 9000 });
    const payload = Buffer.concat([Buffer.from([0x10, startsKeyFrame ? 0 : 1]), Buffer.from(text)]);
    stream!.take(new rtc.RtpPacket(header, payload));
  };

  arrive(small, 99, 'before a whole picture');
  arrive(small, 65_535, 'a', true);
  arrive(large, 500, 'not whole yet');
  arrive(small, 0, 'b');
  arrive(large, 501, 'c', true);
  arrive(small, 1, 'the old size');
  arrive(large, 503, 'e');
  arrive(large, 502, 'd');
  arrive(large, 499, 'from before the change');
  assert.deepEqual(
    sent.map(({ number, text }) => [number, text]),
    [
      [65_535, 'a'],
      [0, 'b'],
      [1, 'c'],
      [3, 'e'],
      [2, 'd'],
    ],
  );
  const [, second, third] = sent;
  const step = third!.time - second!.time;
  assert.ok(step > 0 && step < 90_000, `${step}`);
  subscribed.askAgain([0, 2]);
  assert.deepEqual(asked, [[2, [502]]]);
});

test('a client that doesn’t answer a request for an offer is asked again after some seconds, but not for more sections', (t) => {
  t.mock.timers.enable({ apis: ['Date'] });
  const asked: [time: number, audios: number][] = [];
  const person = {
    tracks: new Map(),
    subscriptions: new Map([['TR_1', { track: { isVideo: false, info: { sid: 'TR_1' } }, ssrc: 1, start() {} }]]),
    signals: {
      send: ({ value }: { value: { numAudios: number } }) => asked.push([Date.now(), value.numAudios]) > 0,
    },
    link: { fingerprint: { algorithm: 'sha-256', value: '00' } },
    credentialsFor: () => ({ name: 'a', password: 'b' }),
    candidates: () => [],
  };
  const sections = new Sections(person as unknown as Person);
  const ask = (...times: number[]) => {
    for (const now of times) {
      t.mock.timers.setTime(now);
      sections.ask();
    }
  };
  const offer = (media = '') => {
    const text = `v=0\r\no=- 1 1 IN IP4 0.0.0.0\r\ns=-\r\nt=0 0\r\n${media}`;
    sections.answer(new proto.SessionDescription({ type: 'offer', sdp: text }), undefined);
  };
  ask(1000);
  assert.deepEqual(asked, [], 'the first offer comes by itself');
  sections.forgetAsked();
  ask(10_000, 10_500, 14_500, 15_000, 15_500);
  assert.deepEqual(asked.splice(0), [
    [10_000, 1],
    [15_000, 0],
  ]);
  offer();
  ask(19_000, 20_000);
  assert.deepEqual(asked.splice(0), [[20_000, 0]], 'that offer was on its way before the request');
  offer('m=audio 9 UDP/TLS/RTP/SAVPF 111\r\na=mid:1\r\na=recvonly\r\na=rtpmap:111 opus/48000/2\r\n');
  ask(30_000);
  assert.deepEqual(asked, []);
});

test('the media port answers and hears only who knows the password of a running call', async () => {
  const ports = await Ports.open('127.0.0.1', 0);
  const heard: string[] = [];
  const link = {
    credentials: [{ name: 'call', password: 'secret' }],
    check() {},
    receive: (data: Buffer) => heard.push(String(data)),
  } as unknown as Link;
  const [{ port } = { port: 0 }] = ports.candidates(undefined);
  /** Tries a password from a new address and then sends a packet. Resolves to whether there was an answer. */
  const enter = async (name: string, password: string) => {
    const socket = createSocket('udp4');
    const answered = new Promise<boolean>((resolve) => {
      socket.once('message', () => resolve(true));
      setTimeout(resolve, 300, false);
    });
    const check = new rtc.Message(rtc.methods.BINDING, rtc.classes.REQUEST);
    check.setAttribute('USERNAME', `${name}:client`);
    for (const packet of [check.addMessageIntegrity(Buffer.from(password)).addFingerprint().bytes, `~${password}`]) {
      await new Promise((sent) => socket.send(packet, port, '127.0.0.1', sent));
    }
    const result = await answered;
    socket.close();
    return result;
  };
  try {
    ports.watch(link);
    const tries = [await enter('call', 'guess'), await enter('other', 'secret'), await enter('call', 'secret')];
    ports.forget(link);
    assert.deepEqual([...tries, await enter('call', 'secret')], [false, false, true, false]);
    assert.deepEqual(heard, ['~secret']);
  } finally {
    ports.close();
  }
});
