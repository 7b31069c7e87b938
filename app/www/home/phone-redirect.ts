const PHONES = /android|webos|iphone|ipad|ipod|blackberry|windows phone/i

if (PHONES.test(navigator.userAgent)) location.replace('/mobile/index.html')
