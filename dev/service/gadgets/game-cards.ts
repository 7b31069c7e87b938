/*
 * Lets users choose which game cards their profile shows. The choice is a list of card ids on the
 * account itself; the two list calls read it, and save and delete rewrite it through setShown.
 */
import { STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import type { Account } from '../types'
import type { World } from '../world'

/** The games that have a card for profiles. */
const CARDS = [
  { id: 1, gadgetId: 10, gameName: '集合啦！动物森友会', picture: '动森名片' },
  { id: 2, gadgetId: 20, gameName: '原神', picture: '原神名片' },
]

/**
 * The picture name becomes a URL and is not sent itself. Without an owner hasOwn is false.
 */
const record = ({ origin }: World, { picture, ...card }: (typeof CARDS)[number], owner?: Account) => ({
  ...card,
  backgroundUrl: `${origin}/picture/photo/${encodeURIComponent(picture)}.png`,
  hasOwn: Boolean(owner?.gameCards?.includes(card.id)),
})

function setShown({ fields, user }: Call, isShown: boolean) {
  const card = CARDS.find(({ id }) => id === Number(fields.gameCardId))
  if (!card) refuse(STATUS.refused, '名片不存在')
  // Removing the id first keeps it from appearing twice when a card is saved again.
  const others = (user.gameCards ?? []).filter((id) => id !== card.id)
  user.gameCards = isShown ? [...others, card.id] : others
}

export const gameCards: Endpoints = {
  '/islandGadget/card/game/list': {
    open: ({ user, world }) => ({
      list: CARDS.map((card) => record(world, card, user)),
      hasMore: false,
      context: '',
    }),
  },
  '/islandGadget/card/user/{userId}/list': {
    // An unknown user gets an empty list, not a refusal. Cards follow the order of CARDS, not the
    // order of saving.
    open({ params, world }) {
      const owner = world.accounts.get(Number(params.userId))
      const shown = CARDS.filter(({ id }) => owner?.gameCards?.includes(id))
      return { list: shown.map((card) => record(world, card, owner)), hasMore: false, context: '' }
    },
  },
  '/islandGadget/card/user/save': (call) => setShown(call, true),
  '/islandGadget/card/user/delete': (call) => setShown(call, false),
}
