import type { SessionDescription as Description } from '@livekit/protocol';
import type { MediaDescription } from 'sdp-transform';
import { answerTo, extensions, isStopped, payloadTypes, type Use } from './answer.ts';
import { proto, sdp } from './libraries.ts';
import type { Person } from './person.ts';
import type { Published, Stream } from './published.ts';
import type { Subscribed } from './subscribed.ts';

interface Section {
  media: MediaDescription;
  /** The track that the client sends in this section. */
  published?: Published;
  /** The track that the client receives in this section, if it sends none. */
  subscribed?: Subscribed;
}

/** A client that is busy can miss a request for an offer. */
const ASK_AGAIN_MS = 5000;

const sends = ({ direction }: MediaDescription) => direction !== 'recvonly' && direction !== 'inactive';

/**
 * The media sections of one client's connection, one for each track that it sends or receives. Only the client can
 * offer a change, so the server asks for an offer when a track needs a section or has left one.
 */
export class Sections {
  /** The ids of the RTP header extensions in the client's packets. */
  readonly extensions = { mid: 0, size: 0, level: 0 };
  private readonly all = new Map<string, Section>();
  /** When the client was asked for an offer that is still to come. It sends the first one without being asked. */
  private askedAt = Number.POSITIVE_INFINITY;
  /** The new sections that the client was asked for and has not offered yet, and its offers since then. */
  private due = { audio: 0, video: 0, offers: 0 };

  constructor(private readonly person: Person) {}

  /** Answers an offer, after assigning each track to a section. */
  answer({ id, sdp: text }: Description, host: string | undefined): Description {
    const offer = sdp.parse(text);
    const { link } = this.person;
    for (const media of offer.media) {
      if (media.type === 'application' || media.mid === undefined) continue;
      const mid = String(media.mid);
      const type = media.type === 'video' ? 'video' : 'audio';
      if (!this.all.has(mid) && !sends(media) && this.due[type] > 0) this.due[type]--;
      this.all.set(mid, { ...this.all.get(mid), media });
      for (const { uri, value } of media.ext ?? []) {
        for (const [name, known] of Object.entries(extensions)) {
          if (uri === known) this.extensions[name as keyof typeof extensions] = value;
        }
      }
    }
    this.due.offers++;
    // The first offer may have been on its way when the client was asked. Without the new sections in the second one, the
    // request was lost.
    if (this.due.audio + this.due.video === 0 || this.due.offers > 1) this.forgetAsked();
    this.place();
    const midToTrackId: Record<string, string> = {};
    const uses = offer.media.map((media) => {
      const section = this.all.get(String(media.mid));
      const use = section ? this.use(section) : { direction: 'inactive' as const };
      const track = section?.published ?? section?.subscribed?.track;
      if (track) midToTrackId[String(media.mid)] = track.info.sid;
      return use;
    });
    const { iceUfrag, fingerprint = offer.fingerprint } = offer.media[0] ?? {};
    const credentials = this.person.credentialsFor(String(iceUfrag ?? offer.iceUfrag));
    const answer = answerTo(offer, id || 1, uses, {
      ...credentials,
      fingerprint: link.fingerprint,
      candidates: this.person.candidates(host),
    });
    if (fingerprint) void link.open(fingerprint);
    // The freed sections can be reused from the next offer on.
    this.ask();
    return new proto.SessionDescription({ type: 'answer', sdp: answer, id, midToTrackId });
  }

  /** Assigns the client's own tracks to sections: by the client's id of the track, or by its type if the ids differ. */
  place() {
    const match = (fits: (track: Published, media: MediaDescription) => boolean) => {
      for (const section of this.all.values()) {
        const { media, published } = section;
        if (published || !sends(media)) continue;
        const waiting = [...this.person.tracks.values()].filter((track) => track.streams.length === 0);
        const track = waiting.find((one) => (one.isVideo ? 'video' : 'audio') === media.type && fits(one, media));
        if (!track) continue;
        section.published = track;
        const sizes = (media.rids ?? []).filter(({ direction }) => direction === 'send').map(({ id }) => String(id));
        track.expect(payloadTypes(media), sizes, media.ssrcs?.[0]?.id);
      }
    };
    match(({ cid }, media) => String(media.msid ?? '').includes(cid));
    match(() => true);
  }

  /** Asks the client for an offer if a received track has no section yet, or has left one that others could use. */
  ask(now = Date.now()) {
    if (now - this.askedAt < ASK_AGAIN_MS) return;
    const placed = new Set([...this.all.values()].map(({ subscribed }) => subscribed));
    const waiting = [...this.person.subscriptions.values()].filter((one) => !placed.has(one));
    const left = [...this.all.values()].some(({ subscribed }) => subscribed && !this.isCurrent(subscribed));
    if (waiting.length === 0 && !left) return;
    // A busy client would add sections again for each request, and each makes its next offer slower.
    const missing = (type: 'audio' | 'video') => {
      const free = [...this.all.values()].filter(
        ({ media, subscribed }) => media.type === type && media.direction === 'recvonly' && !subscribed,
      );
      const needed = waiting.filter(({ track }) => track.isVideo === (type === 'video'));
      return Math.max(0, needed.length - free.length - this.due[type]);
    };
    const [numAudios, numVideos] = [missing('audio'), missing('video')];
    const isSent = this.person.signals.send({
      case: 'mediaSectionsRequirement',
      value: new proto.MediaSectionsRequirement({ numAudios, numVideos }),
    });
    if (!isSent) return this.forgetAsked();
    this.askedAt = now;
    const { audio, video, offers } = this.due;
    this.due = { audio: audio + numAudios, video: video + numVideos, offers: numAudios + numVideos ? 0 : offers };
  }

  /** Called when the client has a new socket, because a request on the old one may be lost. */
  forgetAsked() {
    this.askedAt = 0;
    this.due = { audio: 0, video: 0, offers: 0 };
  }

  /** The stream of the client's track in this section. `size` is the name of its resolution. */
  streamAt(mid: string, size: string): Stream | undefined {
    return this.all.get(mid)?.published?.streamNamed(size);
  }

  private isCurrent = (subscribed: Subscribed) =>
    this.person.subscriptions.get(subscribed.track.info.sid) === subscribed;

  private use(section: Section): Use {
    const { media, published, subscribed } = section;
    if (isStopped(media)) return { direction: 'inactive' };
    if (sends(media)) {
      const { stereo, disableRed, disableDtx } = published?.info ?? {};
      return { direction: 'recvonly', stereo, red: !disableRed, dtx: !disableDtx };
    }
    if (published) {
      section.published = undefined;
      this.person.unpublish(published);
    }
    if (media.direction === 'inactive') return { direction: 'inactive' };
    if (subscribed && !this.isCurrent(subscribed)) {
      // Browsers only report a new track if the section had none before. So this section stays inactive for one offer.
      section.subscribed = undefined;
      return { direction: 'inactive' };
    }
    section.subscribed ??= this.nextFor(media.type);
    if (!section.subscribed) return { direction: 'inactive' };
    const { track, ssrc } = section.subscribed;
    section.subscribed.start(new Map([...payloadTypes(media)].map(([type, codec]) => [codec, type])));
    return { direction: 'sendonly', ssrc, name: `${track.owner}|${track.info.sid} ${track.info.sid}` };
  }

  private nextFor(type: string) {
    const placed = new Set([...this.all.values()].map(({ subscribed }) => subscribed));
    return [...this.person.subscriptions.values()].find(
      (one) => one.track.isVideo === (type === 'video') && !placed.has(one),
    );
  }
}
