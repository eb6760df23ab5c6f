/*
 * Holds the Arabic texts for turning voice messages into text, for translating messages, for the
 * AI chat with its suggested replies, and for mini apps. The entries are plain strings, except for
 * one function that puts a draft into its sentence.
 */
import type { assistant as English } from '../en/assistant';

/**
 * The English texts give the type, so a key that is missing, extra or of another kind fails the
 * type check. A new text therefore has to be added to both.
 */
export const assistant: typeof English = {
  transcriptEmpty: '(لم تُسمع أي كلمات)',
  transcribeUnsupported:
    'يحتاج تحويل الصوت إلى نص إلى Android 13 أو أحدث مع التعرف على الكلام على الجهاز (خدمات الكلام من Google).',
  transcribeLanguage:
    'هذه اللغة ليست على هاتفك بعد. يجري تنزيلها الآن، حاول مجددًا بعد بضع دقائق (الاتصال عبر Wi-Fi يساعد).',
  transcribeFailed: 'تعذّر تحويل هذه الرسالة الصوتية إلى نص.',
  alreadyInLanguage: 'هذه الرسالة بلغتك أصلًا.',
  translateUnsupported: 'تحتاج الترجمة إلى أحدث إصدار من Ruzuvavi على Android.',
  translateDownloadFailed:
    'تعذّر تنزيل قاموس هذه اللغة. تحقق من الإنترنت (عند تفعيل «أقصى توفير للبيانات»، ينتظر التنزيل Wi-Fi) وحاول مجددًا.',
  translateLanguage: 'لا يمكن ترجمة هذه اللغة بعد.',
  translateFailed: 'تعذّرت ترجمة هذه الرسالة.',
  aiSub: 'مساعدك · يجيب بلغتك',
  aiNotice:
    'لا يرى Ruzu AI إلا ما تكتبه هنا، لا محادثاتك. الرسائل إلى Ruzu AI غير مشفّرة من طرف إلى طرف: تُرسل إلى Anthropic (Claude) للحصول على إجابة. تحقق من الإجابات المهمة.',
  aiAsk: 'اسأل Ruzu AI…',
  aiClear: 'مسح هذه المحادثة؟',
  aiIdea1: 'اكتب رسالة مهذبة لتذكير عميل بأن يدفع لي',
  aiIdea2: 'ترجم إلى الفرنسية: «أين أقرب صيدلية؟»',
  aiIdea3: 'أعطني وصفة سهلة لطبق ندولي',
  aiIdea4: 'اكتب رسالة عيد ميلاد لأمي',
  miniAppPhoneOnly: 'لا تُفتح التطبيقات المصغّرة إلا على هاتفك.',
  miniAppUnavailable: 'هذا التطبيق المصغّر غير متاح.',
  aiSuggestReply: 'اقتراح رد',
  aiSuggestReplyHint: 'يكتب Ruzu AI حتى 3 مسودات قصيرة. لا يُرسل شيء قبل أن ترسله أنت.',
  aiSuggesting: 'تجري كتابة الاقتراحات…',
  aiSuggestions: 'ردود مقترحة: اضغط أحدها لوضعه في مربع الرسالة وتعديله.',
  // Names what a tap does with this draft: it goes into the message box and is not sent. The full
  // draft follows the colon.
  aiUseDraft: (text) => `وضع في مربع الرسالة: ${text}`,
  aiSuggestNote: 'مسودات من الذكاء الاصطناعي: تحقق منها قبل الإرسال.',
  aiSuggestAgree: 'اقتراح ردود',
};
