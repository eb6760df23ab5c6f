/** Finds one person by phone number or username, and opens the chat with them. */
import { Redirect, useNavigation } from 'expo-router';
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { useFormScroll } from '@/foundation/ui/formScroll';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Body, Button, Field, Screen, Tap, TopBar } from '@/foundation/ui/kit';
import { shareText } from '@/foundation/ui/share';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type FoundPerson, isStrangerLimit } from '@/messaging/chatService';
import { openFoundChat } from '@/messaging/list/openChat';
import type { Country } from '@/session/countries';
import { PhoneField } from '@/session/PhoneField';
import {
  examplePlaceholder,
  formatPhone,
  homeCountry,
  isValidLocal,
  numberReader,
  toE164,
  unbroken,
} from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { Avatar } from './avatars/Avatar';
import { chatWith, whyNoChat } from './chatWith';
import { findByName, findByNumber, type Found as Result } from './findPerson';

const FEWEST_DIGITS = 4;
const FEWEST_LETTERS = 4;
const MOST_LETTERS = 30;

export function NewChat() {
  const { t } = useI18n();
  const { user } = useSession();
  const [byName, setByName] = useState(false);
  const [country, setCountry] = useState(() => homeCountry(user?.phone));
  const [digits, setDigits] = useState('');
  const [hasPlus, setHasPlus] = useState(false);
  const [username, setUsername] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [result, setResult] = useState<Result | null>(null);
  const { busy, run } = useOneAtATime();
  const navigation = useNavigation();
  const scroll = useRef<ScrollView>(null);
  const formScroll = useFormScroll();

  const phone = !byName && isValidLocal(digits, country) ? toE164(digits, country) : null;
  const ownPhone = user?.phone;

  /** Counts the edits, so that the response to an older search is ignored. */
  const edits = useRef(0);
  const edited = () => {
    edits.current += 1;
    setError(null);
    setResult(null);
  };

  if (!user) return <Redirect href="/welcome" />;

  const lookUp = (search: () => Promise<Result>) =>
    run(async () => {
      const at = edits.current;
      setError(null);
      try {
        const answer = await search();
        if (at === edits.current) setResult(answer);
      } catch (problem) {
        if (at === edits.current) setError(isStrangerLimit(problem) ? t.strangerLimit : t.offline);
      }
    });

  const find = () => {
    if (byName) {
      if (username.length >= FEWEST_LETTERS) lookUp(() => findByName(username));
      return;
    }
    // Foreign numbers are often pasted with their own country code, which may not be the chosen country's. Without "+"
    // or "00", many mistyped numbers would count as foreign ones.
    const isForeign = hasPlus || digits.startsWith('00');
    const asked = phone ?? (isForeign ? numberReader('')(`+${digits.replace(/^00/, '')}`) : null);
    if (!asked) {
      const example = examplePlaceholder(country);
      setError(t.phoneInvalid(example && unbroken(example)));
    } else if (asked === ownPhone) setResult({ kind: 'self' });
    else lookUp(() => findByNumber(asked));
  };

  const open = (person: FoundPerson) =>
    run(async () => {
      const at = edits.current;
      setError(null);
      try {
        const conv = await chatWith(person.id);
        // The user may have left this screen, or be looking for somebody else, while the chat was being created.
        if (navigation.isFocused() && at === edits.current) openFoundChat(conv);
      } catch (problem) {
        if (at === edits.current) setError(whyNoChat(problem, t));
      }
    });

  const found = result?.kind === 'found' ? result : null;
  const submit = () => (found ? open(found.person) : find());
  const isShort = byName ? username.length < FEWEST_LETTERS : digits.length < FEWEST_DIGITS;

  return (
    <Screen>
      <View style={styles.column}>
        <TopBar title={t.newChat} />
        <ScrollView
          ref={scroll}
          style={formScroll}
          contentContainerStyle={styles.content}
          keyboardShouldPersistTaps="handled"
          // An open keyboard leaves little room, so this scrolls to the error or the result.
          onContentSizeChange={() => {
            if (error) scroll.current?.scrollTo({ y: 0 });
            else if (result) scroll.current?.scrollToEnd();
          }}
        >
          {!byName && <Body>{t.newChatHint}</Body>}
          {byName ? (
            <Field
              label={t.username}
              prefix="@"
              error={error}
              value={username}
              onChangeText={(text) => {
                edited();
                setUsername(readUsername(text));
              }}
              placeholder={t.usernamePlaceholder}
              autoCapitalize="none"
              autoCorrect={false}
              autoFocus
              blurOnSubmit={false}
              onSubmitEditing={submit}
            />
          ) : (
            <PhoneField
              country={country}
              onCountry={(picked: Country) => {
                edited();
                setCountry(picked);
              }}
              digits={digits}
              onDigits={(typed, isForeign) => {
                edited();
                setDigits(typed);
                // The field drops the "+", so later changes come without it.
                setHasPlus((had) => isForeign || (had && typed !== ''));
              }}
              error={error}
              onSubmit={submit}
            />
          )}
          <Tap
            role="button"
            onPress={() => {
              edited();
              setByName(!byName);
            }}
            style={({ pressed }) => [styles.link, pressed && styles.pressed]}
          >
            <Text style={styles.linkText}>{byName ? t.searchByNumber : t.searchByUsername}</Text>
          </Tap>
          <View aria-live="polite">
            {found && <Found {...found} />}
            {result?.kind === 'self' && <Notice icon="me" text={t.ownNumber} />}
            {result?.kind === 'none' && (
              <>
                <Notice icon="userPlus" text={t.notOnRuzuvavi} />
                <Button variant="ghost" label={t.invite} onPress={() => shareText(t.inviteMessage, t)} />
              </>
            )}
          </View>
        </ScrollView>
        <View style={styles.footer}>
          <Button label={found ? t.sendMessage : t.find} busy={busy} disabled={!found && isShort} onPress={submit} />
        </View>
      </View>
    </Screen>
  );
}

/** Drops a typed @, because the field already shows one. */
const readUsername = (text: string): string =>
  text
    .replace(/[^\w.@]/g, '')
    .replace(/^@+/, '')
    .slice(0, MOST_LETTERS);

const Found = ({ person, username }: { person: FoundPerson; username?: string }) => (
  <View style={styles.card}>
    <Avatar id={person.id} name={person.name} size={56} />
    <View style={styles.texts}>
      <Text numberOfLines={1} style={styles.name}>
        {person.name}
      </Text>
      <Text style={styles.detail}>{unbroken(username ? `@${username}` : formatPhone(person.phone))}</Text>
    </View>
  </View>
);

const Notice = ({ icon, text }: { icon: IconName; text: string }) => (
  <View style={styles.card}>
    <View style={styles.tile}>
      <Icon name={icon} size={22} color={colors.primary} />
    </View>
    <Text style={styles.notice}>{text}</Text>
  </View>
);

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  content: { gap: space(4), paddingHorizontal: space(5), paddingTop: space(1), paddingBottom: space(4) },
  link: {
    alignSelf: 'flex-start',
    justifyContent: 'center',
    minHeight: 44,
    paddingVertical: space(2),
    marginTop: -space(2),
  },
  pressed: { opacity: 0.6 },
  linkText: { fontFamily: fonts.bodySemi, fontSize: fs(15.5), lineHeight: fs(21), color: colors.primary },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3.5),
    padding: space(4),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  texts: { flex: 1, gap: 2, alignItems: 'flex-start' },
  name: { maxWidth: '100%', fontFamily: fonts.bodyBold, fontSize: fs(18), lineHeight: fs(24), color: colors.ink },
  detail: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21), color: colors.muted },
  tile: {
    width: 44,
    height: 44,
    borderRadius: radius.md,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  notice: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: fs(16), lineHeight: fs(23), color: colors.inkSoft },
  footer: { paddingHorizontal: space(5), paddingTop: space(2), paddingBottom: space(4) },
});
