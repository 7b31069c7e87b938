/** What a picker did with the Enter key that its input handed over. */
export interface EnterAnswer {
  action: 'atIsland' | 'atChannel' | 'isMsgEditingWithoutAt' | 'sendTextMessage'
}

/** Enter in a picker picks its highlighted entry; without one it is the input's own key. */
export function answerEnter(
  picked: 'atIsland' | 'atChannel' | false | undefined,
  isMsgEditing: boolean,
  send: () => void,
): EnterAnswer {
  if (picked) return { action: picked }
  if (isMsgEditing) return { action: 'isMsgEditingWithoutAt' }
  send()
  return { action: 'sendTextMessage' }
}
