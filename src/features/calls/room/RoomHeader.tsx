/** The top of a call: its title, status or duration, and notices. */
import type { ConnectionQuality } from 'livekit-client';
import { Fragment, type ReactNode, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { Store } from '@/foundation/stores/store';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Spoken } from '@/foundation/ui/Spoken';
import { fonts, fs, radius, space } from '@/foundation/ui/theme';
import { Bars } from './Bars';
import { useClock } from './callClock';
import { OVER } from './look';

const TAPS_FOR_DIAGNOSIS = 7;

interface RoomHeaderProps {
  title: string;
  /** Null while the call runs: then the header shows its duration. */
  status: string | null;
  since: number | null;
  isEncrypted: boolean;
  /** Null until the call is answered. */
  quality: ConnectionQuality | null;
  notes: readonly string[];
  diagnosis: Store<string>;
  children?: ReactNode;
}

export function RoomHeader({
  title,
  status,
  since,
  isEncrypted,
  quality,
  notes,
  diagnosis,
  children,
}: RoomHeaderProps) {
  const taps = useRef(0);
  const [isDiagnosed, setDiagnosed] = useState(false);
  const tap = () => {
    taps.current += 1;
    if (taps.current < TAPS_FOR_DIAGNOSIS) return;
    taps.current = 0;
    diagnosis.set('…');
    setDiagnosed(!isDiagnosed);
  };
  return (
    <View style={styles.header}>
      <Text role="heading" numberOfLines={2} onPress={tap} suppressHighlighting style={styles.title}>
        {title}
      </Text>
      <Spoken text={status ?? ''} />
      <View style={styles.row}>
        {isEncrypted && <Icon name="lock" size={15} color={OVER.ink} />}
        {status === null ? <Clock since={since} /> : <Text style={styles.status}>{status}</Text>}
        {quality && <Bars quality={quality} />}
      </View>
      {notes.map((note) => (
        <Fragment key={note}>
          <Spoken text={note} />
          <Text style={styles.note}>{note}</Text>
        </Fragment>
      ))}
      {children}
      {isDiagnosed && <Diagnosis text={diagnosis} />}
    </View>
  );
}

const Clock = ({ since }: { since: number | null }) => <Text style={styles.status}>{useClock(since)}</Text>;
const Diagnosis = ({ text }: { text: Store<string> }) => <Text style={styles.diagnosis}>{text.use()}</Text>;

// Keeps texts and icons readable over any video.
const panel = { paddingHorizontal: space(2.5), borderRadius: radius.md, backgroundColor: OVER.panel };

const styles = StyleSheet.create({
  header: { alignItems: 'center', gap: space(1.5), paddingHorizontal: 64 },
  title: {
    fontFamily: fonts.display,
    fontSize: fs(22),
    lineHeight: fs(28),
    color: OVER.ink,
    textAlign: 'center',
    ...panel,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2),
    ...panel,
  },
  status: {
    fontFamily: fonts.bodyMedium,
    fontSize: fs(15),
    color: OVER.ink,
    fontVariant: ['tabular-nums'],
    textAlign: 'center',
  },
  note: {
    fontFamily: fonts.bodySemi,
    fontSize: fs(13.5),
    lineHeight: fs(19),
    color: OVER.ink,
    textAlign: 'center',
    ...panel,
  },
  diagnosis: { fontFamily: fonts.body, fontSize: 11, color: OVER.soft, textAlign: 'center' },
});
