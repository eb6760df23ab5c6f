/** What fills the call: a shared screen, the pictures of the others, one's own, or a face. */
import type { LocalVideoTrack, RemoteVideoTrack } from 'livekit-client';
import type { ReactElement } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { fonts, fs, radius, space } from '@/foundation/ui/theme';
import { OVER } from './look';
import { Picture } from './media';
import type { Sent } from './roomState';

export interface StageProps {
  screen: Sent | undefined;
  cameras: readonly Sent[];
  /** One's own camera, while it is on. */
  own: { track: LocalVideoTrack; isMirrored: boolean } | null;
  /** The own picture is the large one. */
  isSwapped: boolean;
  /** The window shrank to a small picture. */
  isNarrow: boolean;
  avatar: ReactElement;
  nameOf(sent: Sent): string;
  hasHandUp(sent: Sent): boolean;
}

const pictureOf = (sent: Sent | undefined) => sent?.publication.track as RemoteVideoTrack | undefined;

export function Stage({ screen, cameras, own, isSwapped, isNarrow, avatar, nameOf, hasHandUp }: StageProps) {
  const shared = pictureOf(screen);
  if (shared) return <Picture track={shared} isWhole />;

  if (cameras.length > 1) {
    const height = cameras.length > 4 ? '33.33%' : '50%';
    return (
      <View style={styles.grid}>
        {cameras.map((sent) => {
          const track = pictureOf(sent);
          return (
            <View key={sent.publication.trackSid} style={[styles.tile, { height }]}>
              {track && <Picture track={track} />}
              {!isNarrow && (
                <Text numberOfLines={1} style={styles.name}>
                  {`${hasHandUp(sent) ? '✋ ' : ''}${nameOf(sent)}`}
                </Text>
              )}
            </View>
          );
        })}
      </View>
    );
  }

  const main = pictureOf(cameras[0]);
  if (main && (isNarrow || !own || !isSwapped)) return <Picture track={main} />;
  if (own) return <Picture track={own.track} isMirrored={own.isMirrored} />;
  return isNarrow && !cameras.length ? null : <View style={styles.face}>{avatar}</View>;
}

const styles = StyleSheet.create({
  grid: { ...StyleSheet.absoluteFill, flexDirection: 'row', flexWrap: 'wrap', alignContent: 'center' },
  tile: { width: '50%', overflow: 'hidden', borderWidth: 1, borderColor: OVER.ground, backgroundColor: OVER.raised },
  name: {
    position: 'absolute',
    start: space(2),
    bottom: space(2),
    maxWidth: '85%',
    fontFamily: fonts.bodySemi,
    fontSize: fs(13),
    color: OVER.ink,
    backgroundColor: OVER.panel,
    borderRadius: radius.sm,
    overflow: 'hidden',
    paddingHorizontal: space(2),
    paddingVertical: space(1),
  },
  face: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
});
