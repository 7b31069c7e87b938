/** What a client in the stand-in window and the program that started it tell each other. */

/** The client ends with this code when it wants to be started again. */
export const RESTART_CODE = 75

/** Sent before that: the arguments of the next start. */
export interface RestartCall {
  nextArgs: string[]
}

/** Asks the client for one of its controls. */
export interface ControlCall {
  id: number
  name: string
  values: unknown[]
}

export interface ControlAnswer {
  id: number
  value?: unknown
  error?: string
}
