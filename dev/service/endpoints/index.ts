/*
 * Merges the endpoint tables of the neighbouring modules into a single object and defines no
 * handlers of its own.
 */
import type { Endpoints } from '../http'
import { channels } from './channels'
import { chat } from './chat'
import { complaints } from './complaints'
import { configuration } from './configuration'
import { emoji } from './emoji'
import { gadgets } from './gadgets'
import { games } from './games'
import { gifts } from './gifts'
import { islands } from './islands'
import { joining } from './joining'
import { members } from './members'
import { messages } from './messages'
import { notices } from './notices'
import { search } from './search'
import { signIn } from './sign-in'
import { thirdParty } from './third-party'
import { users } from './users'
import { voice } from './voice'

/**
 * Spread order decides clashes: if two tables hold the same path, the later one replaces the
 * earlier handler, so a path in gifts would win over the same path in configuration.
 */
export const endpoints: Endpoints = {
  ...configuration,
  ...complaints,
  ...search,
  ...thirdParty,
  ...signIn,
  ...users,
  ...islands,
  ...joining,
  ...members,
  ...channels,
  ...messages,
  ...chat,
  ...notices,
  ...voice,
  ...emoji,
  ...gadgets,
  ...games,
  ...gifts,
}
