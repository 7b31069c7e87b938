import * as connection from './connection'
import * as conversations from './conversations'

/** The client's one connection to the service's message broker, and the private conversations that it keeps current. */
export const broker = { ...connection, ...conversations }
