/*
 * Gives callers outside the tutor one object through which to open the chat, ask questions, check
 * the connection and open the preparation window. Some entries are the functions themselves,
 * others adapt arguments or results.
 */
import { phoneAnswer } from './answers/pieces'
import { systemPrompt } from './answers/prompt'
import { askInChat, closeChat, openChat } from './chat/chat-window'
import { aiState, probeAi } from './chat/connection'
import { tryAnswer } from './chat/conversation'
import { aiComplete, hasKey, tutorSettings } from './chat/provider'
import { openPrep } from './prepare/prepare'

/** The tutor for callers from outside, who get answers as markup. */
export const tutorHooks = {
  aiComplete,
  aiHasKey: hasKey,
  aiState,
  aiProbe: probeAi,
  // Only a literal false closes; a call without an argument opens.
  aiOpenWin: (isOpen: boolean) => (isOpen === false ? closeChat() : openChat()),
  openAiTutor: () => openChat(),
  askAiTutor(question?: string) {
    openChat()
    if (question) askInChat(question)
  },
  aiSystemPromptPreview: () => systemPrompt(tutorSettings()),
  aiTryAsk: async (question: string, take: (markup: string) => void) =>
    take(phoneAnswer(await tryAnswer(String(question ?? '')))),
  openPrep,
}
