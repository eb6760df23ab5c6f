import { type ReactNode, useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';
import { BubbleColorContext } from '../bubbleColours';
import { pictureBox } from '../pictureBox';
import { CancelButton, isUploading, UploadButton } from './UploadButton';

/** Minimum size, so that a long screenshot or a panorama has room for the time and for a finger. */
const NARROWEST = 84;
const LOWEST = 64;

export function mediaBox(message: Message): { width: number; height: number } {
  const { width, height } = pictureBox(message);
  return { width: Math.max(NARROWEST, width), height: Math.max(LOWEST, height) };
}

interface MediaFrameProps {
  message: Message;
  mine: boolean;
  label: string;
  onPress: () => void;
  onLongPress: () => void;
  /** Fills the frame. */
  picture: ReactNode;
  /** Drawn in the middle, except during an upload. */
  sign?: ReactNode;
  /** Like `sign`, but receives touches itself. */
  button?: ReactNode;
  /** Drawn on top of everything; may receive touches itself. */
  children?: ReactNode;
}

/** The frame of a photo or video in its bubble. Its size is known before anything loads, so the list never jumps. */
export function MediaFrame(props: MediaFrameProps) {
  const { message, mine, label, onPress, onLongPress, picture, sign, button, children } = props;
  const own = useContext(BubbleColorContext);
  const uploads = isUploading(message);
  const { width, height } = mediaBox(message);
  return (
    <View
      style={[
        styles.frame,
        { minWidth: width, height },
        mine ? styles.mine : styles.theirs,
        { backgroundColor: mine ? own : colors.line },
      ]}
    >
      {picture}
      {!uploads && <View style={[styles.middle, styles.mute]}>{sign}</View>}
      <Tap
        role="button"
        aria-label={label}
        delayLongPress={300}
        onLongPress={onLongPress}
        onPress={onPress}
        // Leaves the tap to the bubble, which retries or resumes the upload.
        disabled={message.failed || message.paused}
        style={({ pressed }) => [styles.cover, pressed && styles.pressed]}
      />
      {children}
      {(uploads || button) && (
        <View style={styles.middle}>{uploads ? <UploadButton message={message} /> : button}</View>
      )}
      {uploads && message.pending && <CancelButton id={message.id} />}
    </View>
  );
}

/** Says why a photo or video can't be shown. */
export function MediaProblem({ gone, mine }: { gone: boolean; mine: boolean }) {
  const { t } = useI18n();
  return (
    <Text style={[styles.problem, { color: mine ? colors.white : colors.muted }]}>
      {gone ? t.mediaGone : t.mediaFailed}
    </Text>
  );
}

const styles = StyleSheet.create({
  // As wide as the bubble, which a caption can make wider than the picture. The corners run parallel to the bubble's.
  frame: { alignSelf: 'stretch', overflow: 'hidden', borderRadius: radius.lg - 3 },
  mine: { borderBottomEndRadius: 4 },
  theirs: { borderBottomStartRadius: 4 },
  cover: { ...StyleSheet.absoluteFill, outlineOffset: -3 },
  pressed: { backgroundColor: 'rgba(0,0,0,0.12)' },
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'box-none' },
  mute: { pointerEvents: 'none' },
  problem: {
    paddingHorizontal: 12,
    fontFamily: fonts.body,
    fontSize: fs(13),
    lineHeight: fs(18),
    textAlign: 'center',
  },
});
