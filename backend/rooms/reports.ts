import type { SpeakerInfo } from '@livekit/protocol';
import { proto, rtc } from './libraries.ts';
import type { Person } from './person.ts';
import type { Room } from './room.ts';

/** The volume, relative to the loudest possible sound, from which somebody counts as speaking. */
const SPEAKING_LEVEL = 0.02;
const LEVEL_STEP = 0.3;
const QUALITY_INTERVAL = 5000;
/**
 * When nothing has arrived for this long, the connection counts as lost for now. Clients whose microphone is on send
 * packets all the time, others at least their connectivity checks.
 */
const LOST_AFTER_MS = { speaking: 2500, muted: 6000 };

function isLost({ tracks, link }: Person, now: number) {
  const isSpeaking = [...tracks.values()].some(
    ({ isVideo, info, streams }) => !isVideo && !info.muted && streams.length,
  );
  return now - link.arrivedAt > (isSpeaking ? LOST_AFTER_MS.speaking : LOST_AFTER_MS.muted);
}

/**
 * Regular reports: to everybody about who is speaking and how good the connections are, and to senders about how their
 * packets arrive.
 */
export class Reports {
  private readonly speaking = new Map<Person, number>();
  private qualityAt = 0;
  private lost = new Set<Person>();

  constructor(private readonly room: Room) {}

  send(now: number) {
    for (const person of this.room.people.values()) {
      const reports = [...person.incoming.all()].map((stream) => stream.reception.report(stream.ssrc, now));
      if (reports.length > 0) person.link.sendRtcp(new rtc.RtcpRrPacket({ ssrc: 1, reports }));
      for (const subscribed of person.subscriptions.values()) subscribed.improve(now);
      for (const track of person.tracks.values()) {
        const value = track.qualityUpdate();
        if (value) person.signals.send({ case: 'subscribedQualityUpdate', value });
      }
    }
    this.tellSpeakers();
    const lost = new Set([...this.room.people.values()].filter((person) => isLost(person, now)));
    // The others see a frozen picture, so they learn the reason without delay.
    const isNews = lost.size !== this.lost.size || [...lost].some((person) => !this.lost.has(person));
    this.lost = lost;
    if (isNews || now - this.qualityAt >= QUALITY_INTERVAL) {
      this.qualityAt = now;
      this.tellQuality();
    }
  }

  /** Removes somebody who leaves from those who are speaking. */
  silence(person: Person) {
    if (this.speaking.delete(person)) this.tell([{ sid: person.sid, level: 0, active: false }]);
  }

  /** Tells a person who was disconnected who is speaking now, and who is not. */
  tellAll(person: Person) {
    const speakers = [...this.room.people.values()].map((one) => {
      const level = this.speaking.get(one) ?? 0;
      return { sid: one.sid, level, active: level > 0 };
    });
    person.signals.send({ case: 'speakersChanged', value: new proto.SpeakersChanged({ speakers }) });
  }

  private tellSpeakers() {
    const changes: Partial<SpeakerInfo>[] = [];
    for (const person of this.room.people.values()) {
      const level = person.isVisible && person.incoming.level > SPEAKING_LEVEL ? person.incoming.level : 0;
      person.incoming.level = 0;
      const former = this.speaking.get(person) ?? 0;
      // Small changes are not reported, because users pay for mobile data.
      if (level > 0 === former > 0 && Math.abs(level - former) < LEVEL_STEP) continue;
      if (level > 0) this.speaking.set(person, level);
      else this.speaking.delete(person);
      changes.push({ sid: person.sid, level, active: level > 0 });
    }
    if (changes.length > 0) this.tell(changes);
  }

  private tell(speakers: Partial<SpeakerInfo>[]) {
    const value = new proto.SpeakersChanged({ speakers });
    for (const person of this.room.people.values()) person.signals.send({ case: 'speakersChanged', value });
  }

  private tellQuality() {
    const { EXCELLENT, GOOD, POOR, LOST } = proto.ConnectionQuality;
    const updates = [...this.room.people.values()]
      .filter((person) => person.isVisible)
      .map((person) => {
        const lossUp = [...person.incoming.all()].map(({ reception }) => reception.loss);
        const loss = Math.max(person.incoming.lossDown, ...lossUp);
        const isSilent = this.lost.has(person);
        const quality = isSilent ? LOST : loss > 0.1 ? POOR : loss > 0.03 ? GOOD : EXCELLENT;
        return { participantSid: person.sid, quality, score: isSilent ? 0 : 5 * (1 - loss) };
      });
    const value = new proto.ConnectionQualityUpdate({ updates });
    for (const person of this.room.people.values()) person.signals.send({ case: 'connectionQuality', value });
  }
}
