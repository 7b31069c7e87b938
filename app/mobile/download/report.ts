import type { page } from '../shell/services'

const REPORTED = ['islandId', 'sourcePage', 'channelId', 'postsId', 'promotionId']

/** What the view report tells: the program in which the page was opened, and whose link led there. */
export function reportParamsOf(
  { isWechat, isQq }: ReturnType<typeof page.infos>,
  query: Record<string, string>,
): Record<string, string> {
  const from = isWechat ? 'Wechat' : isQq ? 'QQ' : 'browser'
  const named = REPORTED.filter((name) => query[name]).map((name) => [name, query[name]])
  return { from, ...Object.fromEntries(named) }
}
