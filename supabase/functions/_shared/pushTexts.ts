/** What notifications say, and the kinds that the app must know. */

/**
 * The field `type` in the data of a notification. Without one it opens the chat that it names. The app takes its type from
 * here, so that it does not compile until `src/shell/push/pushData.ts` says where a tap on a new kind leads.
 */
export const PUSH_KINDS = ['call', 'call_cancel', 'msg_del', 'read', 'signin', 'channel', 'payment'] as const;
/**
 * The union of the strings in the array above, so a kind is added in one place and the type
 * follows. This depends on `as const`: without it the array would be a plain `string[]`, this type
 * would become `string`, and the compiler would accept misspelled kinds.
 */
export type PushKind = (typeof PUSH_KINDS)[number];

/** The texts in the reader's language. Messages are encrypted, so they are never included. */
export type PushText = 'message' | 'signIn' | 'call' | 'due';

/**
 * The outer key is a language code, the inner one the kind of text. The inner record makes the
 * compiler demand all four texts for each language, so a new member of `PushText` needs a
 * translation in every entry before this compiles. The outer key is any string, so a language that
 * is absent here is no compile error and is handled at lookup. `en` has to stay, because the
 * lookup falls back to it and asserts that it exists. The texts have no placeholders and are
 * returned exactly as written.
 */
const TEXTS: Record<string, Record<PushText, string>> = {
  en: {
    message: 'New message',
    signIn: 'New sign-in to your account',
    call: 'Incoming call',
    due: 'Your payment could not start. Open the app.',
  },
  fr: {
    message: 'Nouveau message',
    signIn: 'Nouvelle connexion à votre compte',
    call: 'Appel entrant',
    due: "Votre paiement n'a pas pu démarrer. Ouvrez l'application.",
  },
  es: {
    message: 'Mensaje nuevo',
    signIn: 'Nuevo inicio de sesión en tu cuenta',
    call: 'Llamada entrante',
    due: 'Tu pago no pudo iniciarse. Abre la aplicación.',
  },
  pt: {
    message: 'Nova mensagem',
    signIn: 'Novo acesso à sua conta',
    call: 'Chamada recebida',
    due: 'Seu pagamento não pôde começar. Abra o aplicativo.',
  },
  it: {
    message: 'Nuovo messaggio',
    signIn: 'Nuovo accesso al tuo account',
    call: 'Chiamata in arrivo',
    due: "Il tuo pagamento non è potuto partire. Apri l'app.",
  },
  de: {
    message: 'Neue Nachricht',
    signIn: 'Neue Anmeldung bei deinem Konto',
    call: 'Eingehender Anruf',
    due: 'Deine Zahlung konnte nicht starten. Öffne die App.',
  },
  nl: {
    message: 'Nieuw bericht',
    signIn: 'Nieuwe aanmelding bij je account',
    call: 'Inkomende oproep',
    due: 'Je betaling kon niet starten. Open de app.',
  },
  pl: {
    message: 'Nowa wiadomość',
    signIn: 'Nowe logowanie na Twoje konto',
    call: 'Połączenie przychodzące',
    due: 'Nie udało się rozpocząć płatności. Otwórz aplikację.',
  },
  tr: {
    message: 'Yeni mesaj',
    signIn: 'Hesabında yeni oturum açıldı',
    call: 'Gelen arama',
    due: 'Ödemen başlatılamadı. Uygulamayı aç.',
  },
  ru: {
    message: 'Новое сообщение',
    signIn: 'Новый вход в ваш аккаунт',
    call: 'Входящий звонок',
    due: 'Не удалось начать платёж. Откройте приложение.',
  },
  uk: {
    message: 'Нове повідомлення',
    signIn: 'Новий вхід у ваш обліковий запис',
    call: 'Вхідний дзвінок',
    due: 'Не вдалося почати платіж. Відкрийте застосунок.',
  },
  ar: {
    message: 'رسالة جديدة',
    signIn: 'تسجيل دخول جديد إلى حسابك',
    call: 'مكالمة واردة',
    due: 'تعذّر بدء دفعتك. افتح التطبيق.',
  },
  zh: { message: '新消息', signIn: '您的账号有新的登录', call: '来电', due: '您的付款未能开始。请打开应用。' },
  ja: {
    message: '新しいメッセージ',
    signIn: 'アカウントに新しいログインがありました',
    call: '着信',
    due: '支払いを開始できませんでした。アプリを開いてください。',
  },
  ko: {
    message: '새 메시지',
    signIn: '계정에 새로운 로그인이 있습니다',
    call: '수신 전화',
    due: '결제를 시작하지 못했습니다. 앱을 열어 주세요.',
  },
  vi: {
    message: 'Tin nhắn mới',
    signIn: 'Tài khoản của bạn vừa được đăng nhập',
    call: 'Cuộc gọi đến',
    due: 'Không thể bắt đầu khoản thanh toán của bạn. Hãy mở ứng dụng.',
  },
  hi: {
    message: 'नया संदेश',
    signIn: 'आपके खाते में नया साइन-इन',
    call: 'इनकमिंग कॉल',
    due: 'आपका भुगतान शुरू नहीं हो सका। ऐप खोलें।',
  },
  id: {
    message: 'Pesan baru',
    signIn: 'Login baru ke akun Anda',
    call: 'Panggilan masuk',
    due: 'Pembayaran Anda tidak dapat dimulai. Buka aplikasi.',
  },
  sw: {
    message: 'Ujumbe mpya',
    signIn: 'Kuingia kupya kwenye akaunti yako',
    call: 'Simu inayoingia',
    due: 'Malipo yako hayakuweza kuanza. Fungua programu.',
  },
};

/**
 * The code must match a key exactly. `de` with `call` gives "Eingehender Anruf", while `sv` or a
 * regional code such as `pt-BR` has no entry and gives the English "Incoming call". The fallback
 * replaces the whole language, not a single text, which is enough because each entry is complete.
 * A caller that holds a regional code has to shorten it first to get the translation.
 */
export const pushText = (lang: string, text: PushText): string => (TEXTS[lang] ?? TEXTS.en!)[text];
