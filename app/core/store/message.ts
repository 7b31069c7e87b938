import type { StoreModule } from './frame'

/** The channel messages that are being sent, by their client token `tk`. */
export interface MessageState {
  sending: string[]
  /** Upload progress in percent of those that carry a file. */
  progress: Record<string, number>
}

export interface MessageMutations {
  ADD_MESSAGE_SENDING_TK(tk: string): void
  REMOVE_MESSAGE_SENDING_TK(tk: string): void
  SET_MESSAGE_PROGRESS_TK(progress: { tk?: string; percent?: number }): void
}

export interface MessageGetters {
  CHECK_MESSAGE_SENDING_TK: (tk: string) => boolean
  GET_MESSAGE_PROGRESS_TK: (tk: string) => number | undefined
}

export const message: StoreModule<MessageState, MessageMutations, object, MessageGetters> = {
  state: () => ({ sending: [], progress: {} }),
  mutations: {
    ADD_MESSAGE_SENDING_TK(state, tk) {
      state.sending.push(tk)
    },
    REMOVE_MESSAGE_SENDING_TK(state, tk) {
      const index = state.sending.indexOf(tk)
      if (index >= 0) state.sending.splice(index, 1)
    },
    SET_MESSAGE_PROGRESS_TK(state, { tk, percent }) {
      if (!tk) return
      if (percent) state.progress[tk] = percent
      else delete state.progress[tk]
    },
  },
  actions: {},
  getters: {
    CHECK_MESSAGE_SENDING_TK: (state) => (tk) => state.sending.includes(tk),
    GET_MESSAGE_PROGRESS_TK: (state) => (tk) => state.progress[tk],
  },
}
