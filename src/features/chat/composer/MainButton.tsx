import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { dropClick } from '@/foundation/ui/dropClick';
import { keepKeyboard } from '@/foundation/ui/keepKeyboard';
import { Tap } from '@/foundation/ui/kit';
import { Disc } from '@/foundation/ui/kit/Disc';
import { useI18n } from '@/i18n/engine';
import type { ComposerCore } from './composerCore';
import { RecordButton } from './RecordButton';

const HELD_MS = 450;

interface MainButtonProps {
  composer: ComposerCore;
  isEditing: boolean;
  canRecord: boolean;
}

/** The round button beside the text field. It records while the field is empty, and otherwise sends the text. */
export const MainButton = memo(function MainButton({ composer, isEditing, canRecord }: MainButtonProps) {
  const { t } = useI18n();
  const isBlank = composer.writer.writing.use(({ text }) => !text.trim());
  if (isBlank && canRecord && !isEditing) return <RecordButton composer={composer} />;
  return (
    <Tap
      {...keepKeyboard}
      role="button"
      aria-label={isEditing ? t.save : t.send}
      aria-disabled={isBlank}
      disabled={isBlank}
      onPress={() => composer.send()}
      delayLongPress={HELD_MS}
      onLongPress={() => {
        dropClick();
        composer.openSchedule();
      }}
      style={({ pressed }) => [isBlank && styles.blank, pressed && styles.pressed]}
    >
      <Disc icon={isEditing ? 'check' : 'send'} />
    </Tap>
  );
});

const styles = StyleSheet.create({
  blank: { opacity: 0.5 },
  pressed: { transform: [{ scale: 0.92 }] },
});
