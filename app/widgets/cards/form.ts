import type { CardFormElement } from './card'

/** What is wrong with an answer; nothing when it may be sent. */
export function complaintAbout(
  { title, minChar = 0, maxChar }: CardFormElement,
  value: string,
): string | undefined {
  if (minChar > 0 && !value.trim()) return `${title}不能为空`
  const isTooLong = maxChar !== undefined && value.length > maxChar
  if (value.length < minChar || isTooLong) return `请输入${minChar} 到 ${maxChar ?? '任意'} 个字符`
  return undefined
}
