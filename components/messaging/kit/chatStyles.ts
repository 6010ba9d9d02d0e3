/** What only chats have. Everything else comes from the palette. */
export const CHAT_COLORS = {
  incoming: '#242728',
  outgoing: '#343B32',
  author: '#DCA879',
  /** Time and ticks, readable on both kinds of bubbles. */
  detail: '#B3B6B3',
  /** On a bubble: a quote, a place, a voice message. */
  inset: '#FFFFFF14',
} as const;

export const BUBBLE = { radius: 18, joined: 5, avatar: 30, content: 280 } as const;
