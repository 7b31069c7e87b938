import type { CardFormElement } from './card'

/** What is wrong with an answer; nothing when it may be sent. */
export function complaintAbout(
  { title, minChar = 0, maxChar }: CardFormElement,
  value: string,
): string | undefined {
  if (minChar > 0 && !value.trim()) return `${title}不能为空`
  if (maxChar === undefined) return value.length < minChar ? `请至少输入${minChar} 个字符` : undefined
  const fits = value.length >= minChar && value.length <= maxChar
  return fits ? undefined : `请输入${minChar} 到 ${maxChar} 个字符`
}
