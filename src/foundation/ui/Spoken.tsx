import { useEffect, useState } from 'react';
import { StyleSheet, Text } from 'react-native';

/** Screen readers read out only what changes in a region that they already know. */
const DELAY_MS = 150;

interface SpokenProps {
  text: string;
  /** A new value reads out the same text again. */
  id?: string;
}

/** Reads out this text, now and whenever it changes, without showing it. */
export function Spoken({ text, id }: SpokenProps) {
  const [said, setSaid] = useState({ text: '', id });
  useEffect(() => {
    const timer = setTimeout(() => setSaid({ text, id }), DELAY_MS);
    return () => clearTimeout(timer);
  }, [text, id]);
  return (
    <Text aria-live="polite" style={styles.unseen}>
      {!!said.text && <Text key={said.id}>{said.text}</Text>}
    </Text>
  );
}

// Android's screen reader skips what has no size or no opacity.
const styles = StyleSheet.create({
  unseen: {
    position: 'absolute',
    width: 1,
    height: 1,
    overflow: 'hidden',
    color: 'transparent',
    pointerEvents: 'none',
  },
});
