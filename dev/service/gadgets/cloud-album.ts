/*
 * Serves a cloud album of photos and clips for accounts that are linked to a game account. An
 * album is generated on first need by `playedBy` and then kept per user, so ids stay the same and
 * deletions last. Both media endpoints reach it through `albumOf`, which gives nothing to an
 * account without a link.
 */
import type { MediaItem } from '../../../app/gadget/cloud_album/api'
import type { Endpoints } from '../http'
import type { Account } from '../types'
import { perWorld, type World } from '../world'

const PHOTO = 1
const VIDEO = 3
const COUNT = 85
const DAYS = 10
const DAY = 86_400_000

/** Ten days of play, newest first: eighty photos, and a clip among every seventeen. */
const playedBy = (world: World, { uid }: Account) =>
  Array.from({ length: COUNT }, (_, place): MediaItem => {
    const picture = `${world.origin}/picture/banner/album-${uid}-${place}.svg`
    // Spreads the places over the days: 0 to 8 fall on today, since 8 * 10 / 85 is below 1, and 9
    // is the first of yesterday. The last, 84, lies nine days back.
    const noon = new Date().setHours(0, 0, 0, 0) - Math.floor((place * DAYS) / COUNT) * DAY + DAY / 2
    // Each place is a minute earlier than the one before, which keeps the order strict within a
    // day. Ids are drawn in the same order, and the cursor of `medias` needs them to grow along
    // the list.
    const common = { id: world.nextNumber(), createTime: noon - place * 60_000 }
    return place % 17 === 3
      ? {
          ...common,
          type: VIDEO,
          videoUrl: `${world.origin}/island/switch_cloud.mp4`,
          videoCoverUrl: picture,
        }
      : { ...common, type: PHOTO, imageUrl: picture }
  })

const albums = perWorld((world) => {
  const [player] = [...world.accounts.values()]
  // The first account starts out linked; the rest of its passport is kept.
  if (player) player.passport = { ...player.passport, acRelatedTid: 'ali-plays' }
  return new Map<number, MediaItem[]>()
})
/** What somebody has posted is there once the accounts belong together. */
function albumOf(world: World, user: Account): MediaItem[] {
  // Nothing is generated or stored for an account without a link.
  if (!user.passport?.acRelatedTid) return []
  const album = albums(world).get(user.uid) ?? playedBy(world, user)
  albums(world).set(user.uid, album)
  return album
}

export const cloudAlbum: Endpoints = {
  '/animalCrossing/medias'({ fields, user, world }) {
    // The cursor is the last entry's id: it stays right when others are deleted.
    const rest = albumOf(world, user).filter(({ id }) => id > Number(fields.context || 0))
    const list = rest.slice(0, Number(fields.size) || 20)
    return { list, hasMore: rest.length > list.length, context: String(list.at(-1)?.id ?? '') }
  },
  '/animalCrossing/media/delete'({ fields, user, world }) {
    const ids = new Set((fields.ids ?? '').split(',').map(Number))
    // Filters the user's own album only, so ids from another album have no effect.
    const left = albumOf(world, user).filter(({ id }) => !ids.has(id))
    albums(world).set(user.uid, left)
  },
  '/animalCrossing/initializeTIDBindingCode': ({ user }) => ({ code: `AC${user.uid}` }),
  '/animalCrossing/isSyncT': ({ user }) => ({ isSyncT: Boolean(user.passport?.acRelatedTid) }),
}
