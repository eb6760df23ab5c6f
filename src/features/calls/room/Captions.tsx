import { Fragment } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { SwitchMark, Tap } from '@/foundation/ui/kit';
import { Spoken } from '@/foundation/ui/Spoken';
import { fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import type { CallRoomLabels } from '../roomTypes';
import { OVER } from './look';
import type { CallTranslation } from './translation/useCallTranslation';

const SHOWN = 2;

interface CaptionsProps {
  translation: CallTranslation;
  labels: CallRoomLabels;
  /** Captions start with the speaker's name, for calls with several people. */
  hasNames: boolean;
}

/** The latest captions in the user's language, and the state of the translation. */
export function Captions({ translation, labels, hasNames }: CaptionsProps) {
  const { on, captions, typing, problem, startedBy, readAloud } = translation;
  if (!on && !captions.length) return null;
  return (
    <View style={styles.box}>
      {startedBy !== null && labels.translateStartedBy && (
        <Text style={styles.note}>
          {`${labels.translateStartedBy(startedBy)} `}
          <Text role="link" onPress={translation.decline} style={styles.link}>
            {labels.turnOff}
          </Text>
        </Text>
      )}
      {translation.cloud && <Note>{labels.interpreterNote}</Note>}
      {problem === 'unsupported' && <Note>{labels.translateNoSpeech}</Note>}
      {problem === 'language' && <Note>{labels.translateNoLanguage}</Note>}
      <CaptionTexts translation={translation} hasNames={hasNames} />
      {typing !== null && <Note>{labels.speaking?.(typing)}</Note>}
      {on && (
        <Tap
          role="switch"
          aria-checked={readAloud}
          onPress={() => translation.setReadAloud(!readAloud)}
          style={styles.switch}
        >
          <Text style={styles.caption}>{labels.readAloud}</Text>
          <SwitchMark on={readAloud} />
        </Tap>
      )}
    </View>
  );
}

export function CaptionTexts({ translation, hasNames }: Omit<CaptionsProps, 'labels'>) {
  const { lang } = useI18n();
  return translation.captions.slice(-SHOWN).map(({ id, name, text }) => {
    const shown = hasNames && name ? labelled(name, text, lang) : text;
    return (
      <Fragment key={id}>
        <Spoken text={shown} />
        <Text style={[styles.caption, styles.said]}>{shown}</Text>
      </Fragment>
    );
  });
}

const Note = ({ children }: { children?: string }) => <Text style={styles.note}>{children}</Text>;

const styles = StyleSheet.create({
  box: {
    alignSelf: 'center',
    gap: space(2),
    width: '92%',
    maxWidth: 560,
    borderRadius: radius.lg,
    backgroundColor: OVER.panel,
    padding: space(3),
  },
  note: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(18), color: OVER.soft },
  link: { fontFamily: fonts.bodyBold, color: OVER.ink, textDecorationLine: 'underline' },
  caption: { fontFamily: fonts.bodySemi, fontSize: fs(16), lineHeight: fs(22), color: OVER.ink },
  said: { textAlign: 'center', textShadowColor: 'rgba(0,0,0,0.7)', textShadowRadius: 6 },
  switch: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', minHeight: 40 },
});
