/*
 * Holds real calls on a room server, between three people in browser pages and, in one test, a
 * native client. The people are opened once and shared by all tests; every test joins a room of
 * its own name, and everybody leaves after it, so that no test meets participants of another. A
 * test acts through a page or through the server's API and then waits for what the others receive
 * or hear, since everything arrives with a delay. Covered are media and encryption, messages, lost
 * connections and restarts, and the rights that tokens give.
 */
import assert from 'node:assert/strict';
import { after, afterEach, before, test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import {
  AudioFrame,
  AudioSource,
  AudioStream,
  dispose,
  LocalAudioTrack,
  Room,
  RoomEvent,
  TrackPublishOptions,
  TrackSource as TrackSourceOfPhone,
} from '@livekit/rtc-node';
import { AccessToken, DataPacket_Kind, RoomServiceClient, TokenVerifier, TrackSource } from 'livekit-server-sdk';
import { Link } from '../../backend/rooms/link.ts';
import type * as Caller from './caller.page.ts';
import { type Calls, openCalls, type Person, until } from './harness.ts';

/**
 * Exists only in the browser pages. Functions given to `evaluate` run there and can't see
 * variables of this file, so values have to be passed as arguments.
 */
declare const facilities: typeof Caller;

let calls: Calls;
let awa: Person;
let ben: Person;
let cid: Person;
before(async () => {
  calls = await openCalls();
  [awa, ben, cid] = await Promise.all([calls.person('awa'), calls.person('ben'), calls.person('cid')]);
});
// Also runs after a failed test, so that its participants don't stay in their room.
afterEach(() => Promise.all([awa, ben, cid].map((person) => person.leave())));
after(() => calls?.close());

test('two people hear and see each other, and a third person with a wrong key can’t decrypt anything', async () => {
  await Promise.all([
    awa.join('secret', { key: 'right', video: true }),
    ben.join('secret', { key: 'right', video: true }),
    cid.join('secret', { key: 'wrong', voice: false }),
  ]);
  await Promise.all([awa.gets('ben microphone', 'ben camera'), ben.gets('awa microphone', 'awa camera')]);
  let got = await cid.received();
  await until('cid receives the packets', async () => {
    got = await cid.received();
    // Four are the microphones and cameras of awa and ben. More than 20 packets of each must have
    // arrived, or else the zeros checked below would prove nothing.
    return Object.values(got).filter(({ packets }) => packets > 20).length === 4;
  });
  for (const [name, { encrypted, amount }] of Object.entries(got)) {
    // With the wrong key the packets come, but no frame is decoded and no sound has any energy.
    assert.deepEqual([encrypted, amount], [true, 0], name);
  }
});

test('during a call cameras and microphones can be added, muted and removed', async () => {
  await Promise.all([awa.join('changes'), ben.join('changes')]);
  await awa.gets('ben microphone');
  await ben.page.evaluate(() => facilities.room.localParticipant.setCameraEnabled(true));
  await awa.gets('ben camera', 'ben microphone');

  // Turning the microphone off mutes the track but doesn't remove it, so awa still has an entry
  // for it, marked as muted.
  await ben.page.evaluate(() => facilities.room.localParticipant.setMicrophoneEnabled(false));
  await until('awa sees that ben is muted', async () => (await awa.received())['ben microphone']?.muted);
  await ben.page.evaluate(() => facilities.room.localParticipant.setMicrophoneEnabled(true));
  await awa.gets('ben microphone');

  // Twice, because removing and adding again must also work for tracks that have already been
  // replaced once.
  for (const round of ['first', 'second']) {
    await ben.page.evaluate(async () => {
      const { localParticipant } = facilities.room;
      for (const { track } of localParticipant.trackPublications.values()) {
        await localParticipant.unpublishTrack(track!);
      }
    });
    // Entries exist for published tracks even without media, so an empty result means that awa has
    // learned of the removal.
    await until(`ben's tracks go, ${round} time`, async () => Object.keys(await awa.received()).length === 0);
    await ben.page.evaluate(() => facilities.room.localParticipant.enableCameraAndMicrophone());
    await awa.gets('ben camera', 'ben microphone');
  }
});

test('a ringing phone receives no audio before the call is answered', async () => {
  await Promise.all([awa.join('ring'), ben.join('ring', { ringing: true })]);
  await until('ben knows of the microphone', async () => 'awa microphone' in (await ben.received()));
  // Ben knows that the track exists but hasn't subscribed to it, so there are no statistics and
  // the count is 0.
  assert.equal((await ben.received())['awa microphone']?.packets, 0);
  await ben.page.evaluate(() => facilities.answerCall());
  await Promise.all([ben.gets('awa microphone'), awa.gets('ben microphone')]);
});

test('video arrives in the size in which it is displayed', async () => {
  await Promise.all([awa.join('sizes', { sizes: true }), ben.join('sizes', { sizes: true, video: true })]);
  await awa.gets('ben camera');
  // The width on the page, and the width of the picture that should then arrive. For 160 pixels
  // the smaller of the two sizes, 240 wide, is enough. The return to 640 checks that the quality
  // also rises again.
  for (const [shown, sent] of [
    [640, 640],
    [160, 240],
    [640, 640],
  ] as const) {
    await awa.page.evaluate((width) => {
      document.querySelector('video')!.style.width = `${width}px`;
    }, shown);
    await until(`a picture of ${sent} pixels`, () =>
      awa.page.evaluate((width) => document.querySelector('video')!.videoWidth === width, sent),
    );
    await awa.gets('ben camera');
  }
});

test('messages reach only their recipients, and nobody can impersonate the server', async () => {
  await Promise.all([awa, ben, cid].map((person) => person.join('talk', { voice: false })));
  await cid.page.evaluate(() => facilities.say('to all', 'chat'));
  // Sent after the message to all, and checked at the end of the test: awa must not have it.
  await cid.page.evaluate(() => facilities.say('to ben', 'chat', ['ben']));
  await Promise.all([ben.hears('cid chat: to all', 'cid chat: to ben'), awa.hears('cid chat: to all')]);
  // A message from the server has no sender, so the page notes it under "nobody".
  await calls.service.sendData('talk', new TextEncoder().encode('lock'), DataPacket_Kind.RELIABLE, { topic: 'host' });
  await cid.hears('nobody host: lock');

  await cid.page.evaluate(async () => {
    // The messages are sent without waiting for each, and cid leaves right after the last. Some
    // may reach the others when he is already gone, and then they too appear to come from nobody.
    for (let i = 0; i < 300; i++) void facilities.say(`fake ${i}`, 'host');
    await facilities.say('last', 'host');
    await facilities.room.disconnect();
  });
  // Makes sure that the server's next message comes after cid's departure, and so after his fakes.
  await awa.hears('cid left');
  const data = new TextEncoder().encode('end');
  await calls.service.sendData('talk', data, DataPacket_Kind.RELIABLE, {
    topic: 'host',
    destinationIdentities: ['awa'],
  });
  await awa.hears('nobody host: end');
  // None of the 301 fakes may be in this list, whatever name the library gave for their sender.
  assert.deepEqual(await awa.page.evaluate(() => facilities.fromServer), ['lock', 'end']);
  const heard = await awa.page.evaluate(() => facilities.messages);
  // Checked last, when later messages have long arrived, so one delivered by mistake would be
  // here.
  assert.ok(!heard.includes('cid chat: to ben'));
});

test('a call continues while the signalling connection is lost, and missed events arrive afterwards', async () => {
  await Promise.all([awa, ben, cid].map((person) => person.join('cut')));
  await awa.gets('ben microphone', 'cid microphone');
  const verifier = new TokenVerifier(process.env.LIVEKIT_API_KEY!, process.env.LIVEKIT_API_SECRET!);
  await until('the pass is renewed before it ends', async () => {
    const { exp, sub, video } = await verifier.verify(await awa.page.evaluate(() => facilities.reconnectToken()));
    // `exp` is in seconds and the clock in milliseconds. The pass must be good for over ten more
    // minutes, and still be for the same person and room.
    return exp! > Date.now() / 1000 + 600 && sub === 'awa' && video?.room === 'cut';
  });
  // Goes offline before the connection is dropped, so that the attempts to reconnect fail until
  // the network returns.
  await awa.context.setOffline(true);
  await awa.page.evaluate(() => facilities.room.simulateScenario('signal-reconnect'));
  // Cid leaves while awa can't be told. Once ben has heard of it the server has dealt with it, so
  // awa can learn of it only by catching up later.
  await cid.leave();
  await ben.hears('cid left');
  // Sound still arrives while the page is offline, because it doesn't travel over the signalling
  // connection.
  await awa.gets('ben microphone');
  await awa.context.setOffline(false);
  await awa.hears('back', 'cid left');
  await Promise.all([awa.gets('ben microphone'), ben.gets('awa microphone')]);
  const seen = await ben.page.evaluate(() => facilities.events);
  // For ben the interruption must not have looked like a departure.
  assert.ok(!seen.includes('awa left'), seen.join());
});

test('after a server restart participants reconnect, except for those who were removed before', async () => {
  // Made before the removal and used three times: it lets cid in once, and must be refused after
  // the removal and again after the restart.
  const old = await calls.pass('cid', 'restart');
  await Promise.all([awa.join('restart'), ben.join('restart'), cid.join('restart', {}, old)]);
  await awa.gets('ben microphone', 'cid microphone');
  await calls.service.removeParticipant('restart', 'cid');
  await Promise.all([cid.hears('over: PARTICIPANT_REMOVED'), awa.hears('cid left')]);
  await assert.rejects(cid.join('restart', {}, old), /removed from the room/);

  await calls.restart();
  await Promise.all([awa.hears('back'), ben.hears('back')]);
  await Promise.all([awa.gets('ben microphone'), ben.gets('awa microphone')]);
  // The server has to remember the removal across its restart, or the old pass would work again.
  await assert.rejects(cid.join('restart', {}, old), /removed from the room/);
  // Tokens store times in whole seconds, so a token from the second of the removal counts as older.
  await setTimeout(1000);
  // A removal doesn't ban the person: a pass that was made later lets him in.
  await cid.join('restart', {}, await calls.pass('cid', 'restart'));
  await awa.gets('cid microphone');
});

test('backend functions create, read, change and end rooms, and only with a valid token', async () => {
  const { service } = calls;
  await service.createRoom({ name: 'served', metadata: 'one', maxParticipants: 2 });
  await Promise.all([awa.join('served'), ben.join('served')]);
  // The room was created for two, and both places are taken.
  await assert.rejects(cid.join('served'), /the room is full/);
  await until('both are there', async () => (await service.listRooms(['served']))[0]?.numParticipants === 2);

  await service.updateRoomMetadata('served', 'two');
  await service.updateParticipant('served', 'ben', { attributes: { hand: 'up' } });
  await awa.hears('room: two', 'ben: {"hand":"up"}');
  const { tracks, attributes } = await service.getParticipant('served', 'ben');
  // Voice is on by default and video is not, so the microphone is ben's only track, and
  // `tracks[0]` below is sure to be it.
  assert.deepEqual([attributes, tracks.map(({ source }) => source)], [{ hand: 'up' }, [TrackSource.MICROPHONE]]);
  await service.mutePublishedTrack('served', 'ben', tracks[0]!.sid, true);
  // Asks ben's own page, since a mute by the server must also reach the one who is muted.
  await until('ben is muted', () => ben.page.evaluate(() => !facilities.room.localParticipant.isMicrophoneEnabled));
  // Taking the right away works in both directions: the track that ben already sends disappears,
  // and a new one is refused.
  await service.updateParticipant('served', 'ben', { permission: { canSubscribe: true, canPublish: false } });
  await until('ben no longer sends', async () => Object.keys(await awa.received()).length === 0);
  await assert.rejects(
    ben.page.evaluate(() => facilities.room.localParticipant.setCameraEnabled(true)),
    /insufficient permissions/i,
  );

  await service.deleteRoom('served');
  await Promise.all([awa.hears('over: ROOM_DELETED'), ben.hears('over: ROOM_DELETED')]);
  await assert.rejects(service.listParticipants('served'), { status: 404, code: 'not_found' });

  // Signed with a wrong secret, so the server can't tell who is asking: 401.
  const forged = new RoomServiceClient(calls.url, process.env.LIVEKIT_API_KEY, 'guessed');
  await assert.rejects(forged.listRooms(), { status: 401 });
  // Signed correctly, but a pass for joining a room doesn't include the right to list rooms: 403.
  const guest = new RoomServiceClient(calls.url, undefined, undefined, { token: await calls.pass('awa', 'served') });
  await assert.rejects(guest.listRooms(), { status: 403 });
  // This pass may list rooms, so the request gets as far as its content, where a number instead of
  // a list gives 400. It is sent by hand to get the wrong type through. Replacing "ws" turns "wss"
  // into "https" as well.
  const malformed = await fetch(`${calls.url.replace(/^ws/, 'http')}/twirp/livekit.RoomService/ListRooms`, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${await calls.pass('awa', 'served', { roomList: true })}`,
      'content-type': 'application/json',
    },
    body: '{"names": 5}',
  });
  assert.equal(malformed.status, 400);
  // A negative lifetime makes a token that ended a minute ago but is otherwise valid.
  const expired = new AccessToken(process.env.LIVEKIT_API_KEY, process.env.LIVEKIT_API_SECRET, {
    identity: 'awa',
    ttl: -60,
  });
  expired.addGrant({ room: 'served', roomJoin: true });
  await assert.rejects(awa.join('served', {}, await expired.toJwt()), /token is expired/);
});

test('a native client, like the one in phones, talks with a browser', async () => {
  const phone = new Room();
  // Resolves at the first sample louder than 500 of at most 32767, so silence or faint noise
  // doesn't count as hearing awa. Later calls of `resolve` change nothing.
  const heard = new Promise<void>((resolve) => {
    phone.on(RoomEvent.TrackSubscribed, async (track) => {
      for await (const { data } of new AudioStream(track)) if (data.some((sample) => Math.abs(sample) > 500)) resolve();
    });
  });
  const messages: string[] = [];
  phone.on(RoomEvent.DataReceived, (data, from) => {
    messages.push(`${from?.identity}: ${new TextDecoder().decode(data)}`);
  });
  const source = new AudioSource(48_000, 1);
  // 480 samples at 48,000 per second last 10 ms. The sine repeats every 120 samples, which makes
  // 400 Hz and four whole waves in a frame, so frames can follow each other without a click.
  const tone = Int16Array.from({ length: 480 }, (_, at) => 8000 * Math.sin((at * Math.PI) / 60));
  let isTalking = true;
  try {
    await awa.join('native');
    await phone.connect(calls.url, await calls.pass('dan', 'native'), { autoSubscribe: true, dynacast: false });
    const options = new TrackPublishOptions({ source: TrackSourceOfPhone.SOURCE_MICROPHONE });
    await phone.localParticipant!.publishTrack(LocalAudioTrack.createAudioTrack('voice', source), options);
    // Runs beside the test, which doesn't wait for it. The same frame is sent again and again
    // until `isTalking` is false.
    void (async () => {
      while (isTalking) await source.captureFrame(new AudioFrame(tone, 48_000, 1, tone.length));
    })();
    await Promise.all([awa.gets('dan microphone'), heard]);

    await phone.localParticipant!.publishData(new TextEncoder().encode('hello'), { reliable: true, topic: 'chat' });
    await awa.hears('dan chat: hello');
    await awa.page.evaluate(() => facilities.say('hello, Dan', 'chat'));
    await until('the message arrives', () => messages.includes('awa: hello, Dan'));
  } finally {
    // Stops the sound before the connection and the library are taken down, also when a check
    // above has failed.
    isTalking = false;
    await phone.disconnect();
    await dispose();
  }
  await awa.hears('dan left');
});

test('the others learn within seconds that somebody has lost their connection, and that they are back', async (t) => {
  // The server's links don't say whose they are, so ben's are recognised by time: those that are
  // active while he is alone in the room are his.
  const linksOfBen = new Set<Link>();
  let isAlone = true;
  let isCut = false;
  for (const name of ['check', 'receive'] as const) {
    const original = Link.prototype[name] as (...args: unknown[]) => void;
    // The replacement ends with this test. It is a `function` and not an arrow, because it needs
    // the link on which it was called as `this`.
    t.mock.method(Link.prototype, name, function (this: Link, ...args: unknown[]) {
      if (isAlone) linksOfBen.add(this);
      // While the cut lasts, calls on ben's links are swallowed, as if nothing came from him.
      // Awa's links go on as usual, and so does ben's page, which isn't told of anything.
      if (!isCut || !linksOfBen.has(this)) original.apply(this, args);
    });
  }
  await ben.join('frozen');
  // Must come before awa joins, or her links would be counted as ben's and cut as well.
  isAlone = false;
  await awa.join('frozen');
  await awa.gets('ben microphone');
  const isBenLost = () =>
    awa.page.evaluate(() => facilities.room.remoteParticipants.get('ben')?.connectionQuality === 'lost');
  isCut = true;
  const cutAt = Date.now();
  await until('awa learns that ben is away', isBenLost);
  // The limit counts from the cut and not from the start of the test, so the time for joining
  // doesn't matter.
  assert.ok(Date.now() - cutAt < 10_000, 'long before the server removes him');
  isCut = false;
  await until('awa learns that ben is back', async () => !(await isBenLost()));
});

test('a call works when a firewall allows only one TCP port', async () => {
  // Must happen before joining, as the library sets the server's description while it connects.
  // Only awa's page is changed; ben connects as usual.
  await awa.page.evaluate(() => {
    const connection = RTCPeerConnection.prototype as {
      setRemoteDescription(description: RTCSessionDescriptionInit): Promise<void>;
    };
    const { setRemoteDescription } = connection;
    connection.setRemoteDescription = function ({ type, sdp }) {
      // Drops the server's UDP addresses from the description, line by line, and leaves the TCP
      // ones. A description may come without text, and is then passed on as it is.
      return setRemoteDescription.call(this, { type, sdp: sdp?.replace(/a=candidate:\S+ 1 udp .*\r\n/g, '') });
    };
  });
  await Promise.all([awa.join('tcp', { video: true }), ben.join('tcp', { video: true })]);
  await Promise.all([awa.gets('ben microphone', 'ben camera'), ben.gets('awa microphone', 'awa camera')]);
});
