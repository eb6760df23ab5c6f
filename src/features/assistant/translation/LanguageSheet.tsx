import type { ChatPartProps } from '@/features/chat';
import { plainText } from '@/foundation/text/richText';
import { Sheet } from '@/foundation/ui/sheets';
import { useLast } from '@/foundation/ui/useLast';
import type { Message } from '@/messaging/types';
import { addTranslation, autoTarget, change, translateInto, translationOf } from './chatTranslation';
import { translate } from './engine';
import { languageName, translateTargets } from './languages';

/** Chooses the target language for the whole chat or for one message. */
export function LanguageSheet({ chat }: ChatPartProps) {
  const { t, lang } = chat;
  const { choosing, target } = translationOf(chat).use();
  const shown = useLast(choosing);
  if (!shown) return null;
  const isForChat = shown === 'chat';
  const current = isForChat ? autoTarget(target, lang) : lang;
  const choose = async (into: string) => {
    if (isForChat) return translateInto(chat, into);
    const text = await translate(keyOf(shown), plainText(shown.body), into, t);
    if (text) addTranslation(chat, 'asked', { message: shown, lang: into, text });
  };
  return (
    <Sheet
      visible={!!choosing}
      onClose={() => change(chat, { choosing: null })}
      title={isForChat ? t.translateChatInto : t.translateInto}
      options={translateTargets(lang).map((code) => ({
        icon: 'translate',
        label: languageName(code),
        checked: code === current,
        onPress: () => void choose(code),
      }))}
    />
  );
}

/**
 * Cache key of a translation that the user requested. Automatic translations use other keys: they also cache "nothing
 * to translate", which would skip the alert that a requested translation shows in this case.
 */
const keyOf = ({ id, body }: Message): string => `asked:${id}:${body}`;
