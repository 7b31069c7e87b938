/** What users do with villagers, in the list and on their own views. */
import { useRouter } from 'vue-router'
import { useMarks } from '@/core/requests/marks'
import {
  followVillager,
  getVillager,
  likeVillager,
  setVillagerHaveStatus,
  type VillagerRecord,
} from '../../runtime/api'
import { bus } from '../../runtime/bus'
import { checkSignedIn } from '../../runtime/navigation'
import { noteSaving } from './item-marks'

const MARKS = { like: 'liked', have: 'had', follow: 'followed' } as const
type VillagerMark = keyof typeof MARKS

const change = useMarks<boolean>()

/** Likes a villager, takes it in or follows it, or takes that back; every view that shows the villager hears of it. */
export function markVillager(villager: VillagerRecord, mark: VillagerMark): void {
  const { id: animalId } = villager
  if (!checkSignedIn() || !animalId) return
  const field = MARKS[mark]
  function show(is: boolean) {
    if (mark === 'like' && is !== Boolean(villager.liked)) {
      villager.likes = Math.max(0, (villager.likes || 0) + (is ? 1 : -1))
    }
    villager[field] = is
    bus.$emit('HANDBOOK_VILLAGE_REFRESH', villager)
  }
  const flips = {
    async like(is: boolean) {
      const { status } = await likeVillager({ animalId })
      // Somebody with two windows may have liked it in the other one.
      if (Boolean(status) !== is) show(!is)
    },
    have: () => setVillagerHaveStatus({ animalId }),
    follow: () => followVillager({ animalId }),
  }
  const from = Boolean(villager[field])
  const read = async () => Boolean((await getVillager({ animalId })).animal?.[field])
  noteSaving(change(`${mark}${animalId}`, { from, to: !from, show, flip: flips[mark], read }))
}

/** Opens the form for a notice that a villager moves. */
export function usePublishMove() {
  const router = useRouter()
  return ({ id, iconUrl, name }: Partial<VillagerRecord>) => {
    if (checkSignedIn())
      void router.push({ name: 'HandbookVillagePublishMove', query: { id, iconUrl, name } })
  }
}

export const birthdayOf = ({ birthMonth, birthDate }: Partial<VillagerRecord>): string =>
  `${birthMonth || 1}月${birthDate || 1}日`
