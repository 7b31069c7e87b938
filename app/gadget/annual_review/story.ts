import type { InjectionKey, Ref } from 'vue'
import { IMAGE_HOST } from '@/core/constants'
import { $ba } from '../runtime/report'
import { percentOf } from '../runtime/utils/values'
import type { AnniversaryRecord } from './api'

/** What the story tells of; `isChina` says where the reader is. */
export interface PageData extends AnniversaryRecord {
  isChina: boolean
}

/** The client's own emoji pictures lie beside the gadget pages. */
export const drawing = (emoji: string) => `../emoji/${emoji}.svg`

/** The code that opens the mini program. */
export const MINI_PROGRAM_CODE = `${IMAGE_HOST}upload/cdn/QRCode/minApp_2/1612163024041_19427689832839415448.jpg`

interface Category {
  key: keyof AnniversaryRecord
  name: string
  totalCount: number
  /** An emoji that stands for it. */
  icon: string
  /** What somebody is called who has all of it, half, or less. */
  tags: [top: string, middle: string, low: string]
}

/** The parts of the handbook that the review counts; the handbook itself has more. */
export const REVIEWED_TYPES: Category[] = [
  { key: 'fishCount', name: '鱼', totalCount: 80, icon: '1f41f', tags: ['摸鱼大佬', '垂钓者', '太公钓鱼'] },
  {
    key: 'bugCount',
    name: '虫',
    totalCount: 80,
    icon: '1f98b',
    tags: ['动森达尔文', '昆虫学家', '虫网漏了'],
  },
  {
    key: 'diveFishCount',
    name: '海洋生物',
    totalCount: 40,
    icon: '1f419',
    tags: ['海底奇兵', '浪里小白条', '旱鸭子'],
  },
  {
    key: 'fossilCount',
    name: '化石',
    totalCount: 73,
    icon: '1f9b4',
    tags: ['考古学家', '摸金校尉', '铲子破坏者'],
  },
  {
    key: 'artCount',
    name: '艺术品',
    totalCount: 43,
    icon: '1f5bc',
    tags: ['艺术大师', '艺术收藏家', '狐狸去哪了'],
  },
  { key: 'diyCount', name: 'DIY', totalCount: 635, icon: '1f528', tags: ['鬼斧神工', '高级技工', '小木匠'] },
  {
    key: 'furnitureCount',
    name: '家具',
    totalCount: 3393,
    icon: '1f6cb',
    tags: ['富丽堂皇', '家装大师', '家徒四壁'],
  },
  {
    key: 'mileageFurnitureCount',
    name: '里程家具',
    totalCount: 97,
    icon: '1f3ab',
    tags: ['基建超人', '基建黑马', '基建萌新'],
  },
  {
    key: 'albumCount',
    name: '唱片',
    totalCount: 95,
    icon: '1f4bf',
    tags: ['K歌之王', '动森小曲库', '牙牙学语'],
  },
  {
    key: 'clothCount',
    name: '服饰',
    totalCount: 4784,
    icon: '1f455',
    tags: ['时尚达人', '搭配高手', '时尚新秀'],
  },
]

export const collected = (record: AnniversaryRecord) =>
  REVIEWED_TYPES.map((category) => {
    const myCount = Number(record[category.key]) || 0
    return { ...category, myCount, percent: percentOf(myCount, category.totalCount) }
  })

/** The numbers of the pages that somebody's year has; three of them need something to tell. */
export function pagesOf(record: AnniversaryRecord): number[] {
  const isThere: Partial<Record<number, boolean>> = {
    5: Boolean(record.countJoinedRank),
    7: Boolean(record.theLatestRankTime || record.theLatestJoinedTime),
    9: Boolean(record.designListCoverUrl),
  }
  return Array.from({ length: 11 }, (_, place) => place + 1).filter((page) => isThere[page] ?? true)
}

/** Lets a page move the story on. */
export const TURN_PAGE: InjectionKey<(step: number) => void> = Symbol('turn page')
export type Shown = Ref<boolean>

export const reportPage = (page: number) =>
  $ba.trackEvent('recall_visit_num', `{pageId: ${page}}`, '动森年度回忆每个页面的访问人数')
export const reportClick = (name: string, uid: number | undefined, label: string) =>
  $ba.trackEvent(name, `{uid: ${uid}}`, label)
