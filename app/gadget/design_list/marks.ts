import { useMarks } from '@/core/requests/marks'
import { checkSignedIn } from '../runtime/navigation'
import { collectDesignList, getDesignList, likeDesignList, type DesignList } from './api'

const MARKS = {
  liked: { count: 'countLike', flip: likeDesignList },
  collected: { count: 'collectedCount', flip: collectDesignList },
} as const

/** For the likes and collections of lists: `toggle(list, 'liked', show)`, where `show` takes what has changed. */
export function useListMarks() {
  const marks = { liked: useMarks<boolean>(), collected: useMarks<boolean>() }

  return function toggle(
    list: DesignList,
    name: keyof typeof MARKS,
    show: (changed: Partial<DesignList>) => void,
  ): void {
    if (!checkSignedIn()) return
    const { count, flip } = MARKS[name]
    const from = Boolean(list[name])
    const others = list[count] - Number(from)
    void marks[name](list.id, {
      from,
      to: !from,
      show: (is) => show({ [name]: is, [count]: others + Number(is) }),
      flip: () => flip(list.id),
      read: async () => Boolean((await getDesignList(list.id)).designList[name]),
    })
  }
}
