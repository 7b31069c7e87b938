/** The six digits of a colour, which an address or somebody's typing may hold. */
export const hexIn = (text = '') => /^#?([\da-f]{6})$/i.exec(text)?.[1]?.toUpperCase()
