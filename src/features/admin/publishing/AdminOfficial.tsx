import { useState } from 'react';
import { View } from 'react-native';
import { type OfficialAccent, type OfficialBlock, type OfficialCard, officialBlock } from '@/bubbles/contents';
import { OfficialCardView } from '@/bubbles/OfficialBubble';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import {
  AdminShell,
  Body,
  Btn,
  Card,
  Chips,
  forTeam,
  fullWhen,
  Input,
  Line,
  Muted,
  PagedList,
  Section,
  say,
  useActions,
  useConfirm,
  usePages,
} from '../kit';
import { type Audience, type OfficialPostRow, officialPosts, officialSend } from '../service';

const ACCENTS = [
  ['news', 'offNews'],
  ['feature', 'offFeature'],
  ['safety', 'offSafety'],
  ['tip', 'offTip'],
] as const satisfies readonly (readonly [OfficialAccent, keyof Dictionary])[];

const LINKS = [
  ['', 'admOffNoLink'],
  ['/wallet/qr', 'lnkQr'],
  ['/scan', 'lnkScan'],
  ['/wallet/security', 'lnkSecurity'],
  ['/wallet/split', 'lnkSplit'],
  ['/wallet/number', 'lnkNumber'],
  ['/tontine', 'lnkTontine'],
  ['/settings/pin', 'lnkPin'],
  ['/shops', 'lnkShops'],
] as const satisfies readonly (readonly [string, keyof Dictionary])[];

const NOTHING: OfficialBlock = { t: '', b: '', c: '' };

function blockOf({ t, b, c }: OfficialBlock): OfficialBlock | undefined {
  return t.trim() ? { t: t.trim(), b: b.trim(), c: c.trim() } : undefined;
}

export const AdminOfficial = forTeam((t) => t.admOfficial, Official);

function Official() {
  const { t, lang } = useI18n();
  const pages = usePages<OfficialPostRow>(officialPosts);
  const { busy, run } = useActions(pages.load);
  const sending = useOneAtATime();
  const [confirmWindow, ask] = useConfirm();
  const [accent, setAccent] = useState<OfficialAccent>('news');
  const [link, setLink] = useState<(typeof LINKS)[number][0]>('');
  const [texts, setTexts] = useState({ en: NOTHING, fr: NOTHING });

  const [en, fr] = [blockOf(texts.en), blockOf(texts.fr)];
  const card: OfficialCard | null =
    en || fr ? { accent, ...(link && { cta: link }), ...(en && { en }), ...(fr && { fr }) } : null;

  const send = (audience: Audience) =>
    sending.run(async () => {
      if (!card) return;
      const isAll = audience === 'all';
      const asking = { title: t.admOffAll, message: t.admOffConfirmAll, confirmLabel: t.admOffAll };
      if (isAll && (await ask(asking)) === null) return;
      let count = 0;
      const worked = await run(audience, async () => {
        count = await officialSend(card, audience);
      });
      if (!worked) return;
      say(isAll ? t.admOffSentAll(count) : t.admOffSentMe);
      if (!isAll) return;
      setTexts({ en: NOTHING, fr: NOTHING });
      setLink('');
    });

  const inputs = (language: 'en' | 'fr', title: string) => {
    const field = (key: keyof OfficialBlock, label: string, maxLength: number) => (
      <Input
        label={label}
        aria-label={labelled(title, label, lang)}
        value={texts[language][key]}
        onChangeText={(text) => setTexts((now) => ({ ...now, [language]: { ...now[language], [key]: text } }))}
        maxLength={maxLength}
        multiline={key === 'b'}
      />
    );
    return (
      <Section title={title}>
        {field('t', t.admOffTitle, 80)}
        {field('b', t.admOffBody, 900)}
        {field('c', t.admOffButton, 30)}
      </Section>
    );
  };
  return (
    <AdminShell title={t.admOfficial} onRefresh={pages.load}>
      {confirmWindow}
      <Section title={t.admOffNew}>
        <Card>
          <Muted>{t.admOfficialHint}</Muted>
          <Muted>{t.admOffAccent}</Muted>
          <Chips
            label={t.admOffAccent}
            options={ACCENTS.map(([key, label]) => ({ key, label: t[label] }))}
            value={accent}
            onChange={setAccent}
          />
          {inputs('en', t.admOffEn)}
          {inputs('fr', t.admOffFr)}
          <Muted>{t.admOffLink}</Muted>
          <Chips
            label={t.admOffLink}
            options={LINKS.map(([key, label]) => ({ key, label: t[label] }))}
            value={link}
            onChange={setLink}
          />
          <Muted>{card ? t.admOffPreview : t.admOffNeed}</Muted>
          {card && (
            <View>
              <OfficialCardView card={card} />
            </View>
          )}
          <Line>
            <Btn kind="soft" label={t.admOffTest} busy={busy.has('me')} disabled={!card} onPress={() => send('me')} />
            <Btn
              icon="megaphone"
              label={t.admOffAll}
              busy={busy.has('all')}
              disabled={!card}
              onPress={() => send('all')}
            />
          </Line>
        </Card>
      </Section>
      <Section title={t.admOffHistory}>
        <PagedList pages={pages}>
          {(post) => (
            <Card key={post.id}>
              <Body bold>{officialBlock(post.body, 'en').t}</Body>
              <Muted>
                {[
                  post.audience === 'all' ? t.admOffSentTo(post.sent) : t.admOffTest,
                  fullWhen(post.created_at, lang),
                  post.admin_name,
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </Muted>
            </Card>
          )}
        </PagedList>
      </Section>
    </AdminShell>
  );
}
